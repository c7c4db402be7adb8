import { execFileSync } from 'node:child_process'
import { copyFileSync, cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { sqliteRelease } from '../../shared/sqlite'
import { copyOtherLicences, copyPackageLicences } from './licences'

/** What of the database library is needed to run it. */
const sqliteFiles = {
  'better-sqlite3': [
    'better-sqlite3/package.json',
    'better-sqlite3/lib',
    'better-sqlite3/build/Release/better_sqlite3.node',
    'bindings/package.json',
    'bindings/bindings.js',
    'file-uri-to-path/package.json',
    'file-uri-to-path/index.js',
  ],
  'better-sqlite3-13': [
    'better-sqlite3-13/package.json',
    'better-sqlite3-13/lib',
    `better-sqlite3-13/prebuilds/linux-${process.arch}.node`,
  ],
}[sqliteRelease]

/** The library that runs the models for speech, for this system alone. */
const speechFiles = [
  'onnxruntime-node/package.json',
  'onnxruntime-node/dist',
  `onnxruntime-node/bin/napi-v6/linux/${process.arch}`,
  'onnxruntime-common/package.json',
  'onnxruntime-common/dist/cjs',
]

export interface Facts {
  name: string
  productName: string
  description: string
  version: string
  type: string
}

interface ApplicationParts {
  root: string
  /** Holds all settings that the application keeps to. */
  settingsFile: string
  facts: Facts
}

/** Builds the application into a folder as people have it: whole, with the Node that it was built for. */
export function layOutApplication(folder: string, { root, settingsFile, facts }: ApplicationParts): void {
  execFileSync('tsx', [join(root, 'scripts/build.ts')], {
    stdio: 'inherit',
    env: { ...process.env, WEMBRIX_RELEASE_FOLDER: folder, WEMBRIX_RELEASE_SETTINGS: settingsFile },
  })
  const app = join(folder, 'app')
  // These parts only serve a checkout.
  for (const part of ['out/services', 'resources/scripts']) rmSync(join(app, part), { recursive: true })

  const copy = (part: string, to: string) => cpSync(join(root, part), join(to, part), { recursive: true })
  for (const part of ['resources/build', 'resources/icons']) copy(part, app)
  // Above the core and the native programs, so that both find them.
  const packageFiles = [...sqliteFiles, ...speechFiles].map((file) => join('node_modules', file))
  for (const file of packageFiles) copy(file, folder)
  const licences = join(folder, 'licences')
  copyPackageLicences(
    packageFiles.map((file) => join(root, file)),
    licences,
  )
  copyOtherLicences(root, join(root, 'node_modules', sqliteRelease), licences)
  const { name, productName, version, type } = facts
  writeFileSync(join(app, 'package.json'), JSON.stringify({ name, productName, version, type }))
  writeFileSync(join(folder, 'version'), `${version}\n`)
  writeFileSync(join(folder, 'runs-here'), runsHere(systemPackages(root)), { mode: 0o755 })
  copyNode(join(folder, 'runtime'))
}

/** The system packages without which the application can't run. */
export function systemPackages(root: string): string[] {
  const list = readFileSync(join(root, 'scripts/system-packages/application.txt'), 'utf8')
  return list.split('\n').filter((line) => line && !line.startsWith('#'))
}

/**
 * An installed release asks this program of the next one before it lets itself be replaced. It names the packages that
 * this computer lacks.
 */
const runsHere = (packages: string[]) => `#!/bin/sh
cd "$(dirname "$0")" || exit
missing=
for package in ${packages.join(' ')}; do
  [ "$(dpkg-query -W -f '\${db:Status-Status}' $package)" = installed ] || missing="$missing $package"
done
[ -z "$missing" ] || { echo $missing; exit 1; }
runtime/node -e "new (require('./node_modules/${sqliteRelease}'))(':memory:'); require('./node_modules/onnxruntime-node')"
`

function copyNode(folder: string): void {
  const shared = Object.entries(process.config.variables).some(
    ([name, value]) => name.startsWith('node_shared') && value === true,
  )
  if (shared)
    throw new Error('This Node needs libraries of this system. Take one that the makers of Node built.')
  mkdirSync(folder)
  copyFileSync(process.execPath, join(folder, 'node'))
}
