/*
 * Checks which path is chosen for a native program: in a checkout the candidate with the latest
 * modification time, in a packaged application a fixed place under its resources. The files are
 * empty and get their times set by hand, so the outcome doesn't depend on when they were written.
 */
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { createMemoryPlatform } from '../../platform/memory'
import { temporaryFolder } from '../persistence/testing'
import { createNativePrograms } from './native-programs'

function build(path: string, builtAt: number): void {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, '')
  utimesSync(path, builtAt, builtAt)
}

test('a checkout runs the native program that was built last, a release its own', () => {
  const home = temporaryFolder()
  const program = { packageDirectory: 'native/widget', binaryName: 'Widget' }
  const debug = join(home, 'native/widget/.build/x86_64-apple-macosx/debug/Widget')
  const release = join(home, 'native/widget/.build/release/Widget')
  const find = createNativePrograms(createMemoryPlatform({ path: home }).app)
  // Nothing is built yet, and the answer is still a path: the first candidate.
  expect(find(program)).toBe(debug)
  build(release, 2000)
  expect(find(program)).toBe(release)
  build(debug, 3000)
  expect(find(program)).toBe(debug)

  const packaged = createMemoryPlatform({ isPackaged: true, packageResourcesPath: '/opt' })
  expect(createNativePrograms(packaged.app)(program)).toBe('/opt/native/Widget')
})
