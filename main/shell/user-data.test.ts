/*
 * Checks on real temporary folders where the application keeps its files: the present name, a
 * folder taken over from an earlier version, or one named by the environment. Each
 * createUserData(...)() makes a new function and calls it at once, because one function remembers
 * its first answer and does no further work.
 */
import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { createMemoryPlatform } from '../../platform/memory'
import { temporaryFolder } from '../persistence/testing'
import { createUserData } from './user-data'

let home: string
beforeEach(() => {
  home = temporaryFolder()
})

function write(path: string): void {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, '')
}

test('the user-data folder takes over that of an earlier version, once', () => {
  const { app } = createMemoryPlatform({ appDataPath: home })
  write(join(home, 'wembrix-ai/app.sqlite'))
  expect(createUserData(app, {})()).toBe(join(home, 'Wembrix'))
  expect(existsSync(join(home, 'Wembrix/app.sqlite'))).toBe(true)
  expect(app.getUserDataPath()).toBe(join(home, 'Wembrix'))

  // The old name exists again, but so does the new one, and that ends the migration before
  // anything is moved.
  write(join(home, 'wembrix-ai/left.alone'))
  createUserData(app, {})()
  expect(existsSync(join(home, 'wembrix-ai/left.alone'))).toBe(true)
})

test('nobody else can look into the folder, or into a file that an earlier version left open to all', () => {
  const { app } = createMemoryPlatform({ appDataPath: home })
  write(join(home, 'Wembrix/app.sqlite'))
  const folder = createUserData(app, {})()
  // The mask drops the bits for the file type and leaves the permissions.
  const rights = (path: string) => statSync(path).mode & 0o777
  expect([rights(folder), rights(join(folder, 'app.sqlite'))]).toEqual([0o700, 0o600])
})

test('a test can have all files in a folder of its own', () => {
  const { app } = createMemoryPlatform({ appDataPath: home })
  write(join(home, 'wembrix-ai/app.sqlite'))
  const folder = join(home, 'deep/down')
  expect(createUserData(app, { E2E_USER_DATA_DIR: folder })()).toBe(folder)
  expect(existsSync(folder)).toBe(true)
  // With a folder given, the earlier version's data is not touched.
  expect(existsSync(join(home, 'wembrix-ai'))).toBe(true)
  expect(existsSync(join(home, 'Wembrix'))).toBe(false)
})
