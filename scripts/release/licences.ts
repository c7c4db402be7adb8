// What others have made lies in a release together with the licence that they give it under.

import {
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'

/** A package may hold others: the innermost one is meant. */
const PACKAGE = /^.*node_modules\/(?:@[^/]+\/)?[^/]+/
const LICENCE = /^(licen[cs]e|copying|notice|third.?party)/i
/**
 * These bring no licence. It stands in `speech-licence.txt`, with those of all that the library holds of others: when it
 * is updated, compare that with the `ThirdPartyNotices.txt` of its makers.
 */
const ONNX_RUNTIME = ['onnxruntime-node', 'onnxruntime-common']

/** Copies the licences of the packages that these files come from. */
export function copyPackageLicences(files: string[], folder: string): void {
  const packages = new Set(files.flatMap((file) => PACKAGE.exec(file)?.[0] ?? []))
  for (const place of packages) {
    const name = place.split('node_modules/').at(-1)!
    if (ONNX_RUNTIME.includes(name)) continue
    const licences = readdirSync(place).filter((file) => LICENCE.test(file))
    if (licences.length === 0) throw new Error(`The package ${name} brings no licence.`)
    for (const file of licences) cpSync(join(place, file), join(folder, name, file))
  }
}

/** Copies those of speech recognition, Node and SQLite. */
export function copyOtherLicences(root: string, sqlitePackage: string, folder: string): void {
  const copy = (file: string, name: string) => copyFileSync(file, join(folder, name))
  mkdirSync(folder, { recursive: true })
  copy(join(root, 'scripts/release/speech-licence.txt'), 'speech.txt')
  for (const name of ['Apache-2.0', 'MPL-2.0']) copy(join('/usr/share/common-licenses', name), name)

  // The second place is that of a Node which was installed as a system package.
  const places = ['../LICENSE', '../share/doc/nodejs/LICENSE'].map((file) =>
    join(dirname(process.execPath), file),
  )
  const node = places.find(existsSync)
  if (!node) throw new Error('This Node has no licence beside it.')
  copy(node, 'node.txt')

  const source = readFileSync(join(sqlitePackage, 'deps/sqlite3/sqlite3.h'), 'utf8')
  // Its authors disclaim their rights in its first lines, down to a row of stars.
  writeFileSync(join(folder, 'sqlite.txt'), source.split('****')[0]!.replace(/^[/*]\* */gm, ''))
}
