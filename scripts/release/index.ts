// From this checkout to the two files that people get: the package that installs the application, and the release
// that an installed one updates itself to, with the entry that announces it.

import { execFileSync } from 'node:child_process'
import { createHash, sign } from 'node:crypto'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { type Release, signedText } from '../../platform/linux/release'
import { layOutApplication } from './application'
import { checkNode } from './node'
import { APPLICATION_PLACE, FILE_RIGHTS, makePackage } from './package'
import { readMaker } from './settings'

const root = join(import.meta.dirname, '../..')
const checkout = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
const { version, to } = parseArgs({
  options: {
    version: { type: 'string', default: checkout.version },
    to: { type: 'string', default: join(root, 'out/release') },
  },
}).values
const facts = { ...checkout, version }

try {
  makeRelease(resolve(to))
} catch (error) {
  console.error(`There is no release: ${(error as Error).message}`)
  process.exitCode = 1
}

function makeRelease(folder: string): void {
  if (!/^\d+\.\d+\.\d+$/.test(version)) throw new Error(`"${version}" is no version like 1.2.3`)
  checkNode(process.versions.node, process.release.lts !== undefined, new Date())
  const { settings, key } = readMaker(process.env)
  const arch = execFileSync('dpkg', ['--print-architecture'], { encoding: 'utf8' }).trim()
  const name = `wembrix_${version}_${arch}`
  const work = mkdtempSync(join(tmpdir(), 'wembrix-release-'))
  try {
    mkdirSync(folder, { recursive: true })
    const packageFolder = join(work, 'package')
    const application = join(packageFolder, APPLICATION_PLACE)
    const settingsFile = join(work, 'settings.json')
    writeFileSync(settingsFile, JSON.stringify(settings))
    layOutApplication(application, { root, settingsFile, facts })

    const packed = join(folder, `${name}.tar.gz`)
    const ownedByNobodyHere = ['--owner=0', '--group=0', `--mode=${FILE_RIGHTS}`]
    execFileSync('tar', [...ownedByNobodyHere, '-czf', packed, '-C', application, '.'])
    makePackage(join(folder, `${name}.deb`), { root, packageFolder, settings, facts, arch })

    const sha512 = createHash('sha512').update(readFileSync(packed)).digest('hex')
    const signature = sign(null, Buffer.from(signedText({ version, sha512 })), key).toString('base64')
    const announcement: Release = { version, url: `${name}.tar.gz`, sha512, signature }
    writeFileSync(join(folder, 'feed.json'), `${JSON.stringify(announcement, null, 2)}\n`)

    console.log(`Wembrix ${version} is in ${folder}:
  ${name}.deb      installs it
  ${name}.tar.gz   is what installed ones update to
  feed.json ${' '.repeat(name.length)}announces it: put it online last, at ${settings.releaseFeedUrl}`)
  } finally {
    rmSync(work, { recursive: true, force: true })
  }
}
