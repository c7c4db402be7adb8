import { execFileSync } from 'node:child_process'
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { cpSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { signedText } from '../platform/linux/release'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, until, type VirtualDesktop } from './desktop'

const root = join(import.meta.dirname, '..')
const maker = generateKeyPairSync('ed25519')

let desktop: VirtualDesktop
let application: Application
let feed: Server
/** What the maker's server answers at the moment. */
let answer: RequestListener = (_, response) => response.destroy()
let installed: string

beforeAll(async () => {
  desktop = await startVirtualDesktop()
  feed = createServer((request, response) => answer(request, response))
  await new Promise<void>((listening) => feed.listen(0, '127.0.0.1', listening))
  installed = install(join(desktop.folder, 'Wembrix/resources'), '1.0.0')
  const { x } = maker.publicKey.export({ format: 'jwk' })
  application = await startApplication(desktop, {
    folder: installed,
    settings: {
      releaseFeedUrl: `http://127.0.0.1:${(feed.address() as AddressInfo).port}/feed.json`,
      releasePublicKey: Buffer.from(x!, 'base64url').toString('base64'),
    },
  })
  await until('the page', () => application.inPage('Boolean(window.conveyor)'))
  await application.inPage(`void (window.states = [],
    addEventListener('wembrix:update-status', ({ detail }) => states.push(detail.state)))`)
})
afterAll(async () => {
  feed?.close()
  await desktop?.close()
})

/** Lays the built application out as a release has it, and tells the folder of its code. */
function install(resources: string, version: string): string {
  const folder = join(resources, 'app')
  mkdirSync(join(folder, 'e2e/programs'), { recursive: true })
  for (const part of ['out', 'resources', 'e2e/programs/core.mjs'])
    cpSync(join(root, part), join(folder, part), { recursive: true })
  const facts = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ ...facts, version }))
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'))
  return folder
}

/** From now on the maker offers this version. Its file may be another one than was announced. */
function offer(version: string, { tampered = false } = {}): void {
  const next = join(desktop.folder, `release-${version}`)
  install(next, version)
  const file = execFileSync('tar', ['-czf', '-', '-C', next, '.'], { maxBuffer: 2 ** 30 })
  const sha512 = createHash('sha512').update(file).digest('hex')
  const signature = sign(null, Buffer.from(signedText({ version, sha512 })), maker.privateKey)
  const announcement = { version, url: 'release.tar.gz', sha512, signature: signature.toString('base64') }
  answer = ({ url }, response) => {
    if (url === '/feed.json') response.end(JSON.stringify(announcement))
    else response.end(tampered ? Buffer.concat([file, Buffer.of(0)]) : file)
  }
}

const states = () => application.inPage<string[]>('states.splice(0)')
const check = () => application.inPage('conveyor.app.checkForUpdates()')
const status = () => application.inPage<string>('conveyor.app.getUpdateState().then(({ status }) => status)')
const installedVersion = () => JSON.parse(readFileSync(join(installed, 'package.json'), 'utf8')).version
const cores = () =>
  execFileSync('ps', ['-e', '-o', 'pid=,stat=,args='], { encoding: 'utf8' })
    .split('\n')
    .map((line) => line.trim().split(/\s+/))
    .filter(([, state, , script]) => script?.startsWith(installed) && !state?.startsWith('Z'))
    .map(([pid]) => Number(pid))

it('says nothing of a feed that does not answer', async () => {
  await check()
  expect(await states()).toEqual(['checking', 'idle'])
})

it('does not install a file that is not the announced one', async () => {
  offer('1.1.0', { tampered: true })
  await check()
  await until('the refusal', async () => (await status()) === 'error')
  await application.inPage('conveyor.app.installUpdate()')
  expect(await status()).toBe('error')
  expect(installedVersion()).toBe('1.0.0')
})

it('downloads a release by itself, and is that release after a restart', async () => {
  offer('1.2.0')
  await states()
  await check()
  await until('the release', async () => (await status()) === 'downloaded')
  const seen = await states()
  expect([...new Set(seen)]).toEqual(['checking', 'available', 'downloading', 'downloaded'])

  const [before] = cores()
  application.inPage('conveyor.app.installUpdate()').catch(() => {})
  await until('the restarted application', async () => cores().some((pid) => pid !== before))
  expect(installedVersion()).toBe('1.2.0')
  await until('its window', async () =>
    Boolean(await desktop.xdotool('search', '--onlyvisible', '--class', 'ai.wembrix.voice')),
  )
  for (const pid of cores()) process.kill(pid)
  await until('its end', async () => cores().length === 0)
})
