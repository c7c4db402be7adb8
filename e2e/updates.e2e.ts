// What a release is made of, as people meet it: the installed package starts from the menu, opens its links and
// becomes the next release.

import { execFile, execFileSync } from 'node:child_process'
import { generateKeyPairSync } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { basename, join } from 'node:path'
import { promisify } from 'node:util'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createServices, type Services } from '../services'
import { type Settings, settings } from '../shared/build-settings'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, until, type VirtualDesktop } from './desktop'
import { openEditor, readEditor, signIn, TALK_KEY } from './person'

const run = promisify(execFile)
const root = join(import.meta.dirname, '..')

let desktop: VirtualDesktop
let services: Services
let feed: Server
let application: Application
/** The maker's server hands out another file than was announced. */
let tampered = true

beforeAll(async () => {
  desktop = await startVirtualDesktop()
  services = await createServices({ port: 0, dataFile: ':memory:', log: () => {} })
  feed = createServer(({ url = '' }, response) => {
    const file = join(desktop.folder, '1.1.0', basename(url))
    if (!existsSync(file)) return response.writeHead(404).end()
    response.write(readFileSync(file))
    response.end(tampered && !url.endsWith('feed.json') ? 'x' : '')
  })
  await new Promise<void>((listening) => feed.listen(0, '127.0.0.1', listening))

  const make = createMaker(desktop.folder, {
    ...settings,
    backendUrl: services.url,
    webSiteUrl: services.url,
    speechUrl: services.url,
    staticContentUrl: services.url,
    releaseFeedUrl: `http://127.0.0.1:${(feed.address() as AddressInfo).port}/feed.json`,
  })
  await Promise.all([make('1.0.0'), make('1.1.0')])
  application = await startApplication(desktop, { services, command: install('1.0.0') })
})
afterAll(async () => {
  for (const { pid } of cores()) process.kill(pid)
  if (desktop) await until('its end', async () => cores().length === 0)
  feed?.close()
  await desktop?.close()
  await services?.close()
})

/** Somebody who makes releases with a key and settings of their own. */
function createMaker(folder: string, releaseSettings: Settings) {
  const { releasePublicKey: _, ...given } = releaseSettings
  const node = execFileSync('bash', [join(root, 'scripts/long-term-node.sh')], { encoding: 'utf8' }).trim()
  const env = {
    ...process.env,
    PATH: `${node}:${process.env.PATH}`,
    WEMBRIX_RELEASE_SETTINGS: join(folder, 'release-settings.json'),
    WEMBRIX_RELEASE_KEY: join(folder, 'release-key.pem'),
  }
  const { privateKey } = generateKeyPairSync('ed25519')
  writeFileSync(env.WEMBRIX_RELEASE_KEY, privateKey.export({ type: 'pkcs8', format: 'pem' }))
  writeFileSync(env.WEMBRIX_RELEASE_SETTINGS, JSON.stringify(given))
  return (version: string) =>
    run('npm', ['run', 'release', '--', '--version', version, '--to', join(folder, version)], {
      cwd: root,
      env,
    })
}

/** Unpacks the package where this desktop finds it, and tells what its menu runs. */
function install(version: string): string[] {
  const { env, folder } = desktop
  const arch = execFileSync('dpkg', ['--print-architecture'], { encoding: 'utf8' }).trim()
  const system = join(folder, 'system')
  execFileSync('dpkg-deb', ['-x', join(folder, version, `wembrix_${version}_${arch}.deb`), system])
  env.PATH = `${join(system, 'usr/bin')}:${env.PATH}`
  env.XDG_DATA_DIRS = `${join(system, 'usr/share')}:${env.XDG_DATA_DIRS}`
  return ['gio', 'launch', join(system, 'usr/share/applications/ai.wembrix.voice.desktop')]
}

/** The running cores, and the release of each. */
const cores = () =>
  execFileSync('ps', ['-e', '-o', 'pid=,stat=,args='], { encoding: 'utf8' })
    .split('\n')
    .map((line) => line.trim().split(/\s+/))
    .filter(([, state, , script]) => script?.startsWith(desktop.folder) && !state?.startsWith('Z'))
    .filter(([, , , script]) => script?.endsWith('out/main/index.js'))
    .map(([pid, , , script]) => ({
      pid: Number(pid),
      version: readFileSync(join(script!, '../../../../version'), 'utf8').trim(),
    }))

it('starts from the menu, and is given the sign-in by a link', async () => {
  await signIn(application)
  expect(cores()).toMatchObject([{ version: '1.0.0' }])
})

it('has all that it needs to understand speech on this computer', async () => {
  await application.press('push button', 'Switch to Basic mode')
  await openEditor(desktop)
  await desktop.xdotool('keydown', TALK_KEY)
  await desktop.say('My train is late so please start without me.')
  await desktop.xdotool('keyup', TALK_KEY)
  await expect
    .poll(() => readEditor(application))
    .toMatch(/^My train is late,? so please start without me\.$/)
})

it('refuses a file that is not the announced one, and becomes the release that is', async () => {
  await application.sees('Update failed – Retry')
  tampered = false
  // On a busy machine, the application has tried again by itself before the button is pressed.
  const retry = application.press('push button', 'Update failed – Retry')
  await Promise.race([retry, application.sees('Restart to update')])
  await application.press('push button', 'Restart to update')
  await until('the next release', async () => cores()[0]?.version === '1.1.0')
  await application.sees('Home')
  expect(cores()).toHaveLength(1)
})
