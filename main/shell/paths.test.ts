/*
 * Checks where the application finds and keeps its files: the user-data folder, the native
 * programs, the pictures served to pages and the marker for starting with the computer. Real files
 * are written below a temporary home, and the memory platform points its paths there. The picture
 * addresses are only resolved, so their files need not exist.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createMemoryPlatform } from '../../platform/memory'
import { createNativePrograms } from '../desktop/native-programs'
import { createLaunchAtLogin } from './launch-at-login'
import { createResourceAnswers } from './resources'
import { createUserData } from './user-data'

let home: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'wembrix-'))
})
afterEach(() => rmSync(home, { recursive: true }))

/**
 * Creates an empty file together with its folders. The build time is in seconds, as utimesSync
 * takes it; without one the file keeps the time of writing.
 */
const write = (path: string, builtAt?: number) => {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, '')
  if (builtAt) utimesSync(path, builtAt, builtAt)
}

test('the user-data folder takes over that of an earlier version, once', () => {
  const { app } = createMemoryPlatform({ appDataPath: home })
  write(join(home, 'wembrix-ai/app.sqlite'))
  expect(createUserData(app, {})()).toBe(join(home, 'Wembrix'))
  expect(existsSync(join(home, 'Wembrix/app.sqlite'))).toBe(true)
  expect(app.getUserDataPath()).toBe(join(home, 'Wembrix'))

  // The old folder appears again after the takeover; a second run must leave its files where they
  // are.
  write(join(home, 'wembrix-ai/left.alone'))
  createUserData(app, {})()
  expect(existsSync(join(home, 'wembrix-ai/left.alone'))).toBe(true)
})

test('nobody else can look into the folder, or into a file that an earlier version left open to all', () => {
  const { app } = createMemoryPlatform({ appDataPath: home })
  write(join(home, 'Wembrix/app.sqlite'))
  const folder = createUserData(app, {})()
  // The mask drops the file-type bits of the mode, leaving only the rights of owner, group and
  // others.
  const rights = (path: string) => statSync(path).mode & 0o777
  expect([rights(folder), rights(join(folder, 'app.sqlite'))]).toEqual([0o700, 0o600])
})

// The folder from the environment is created with its parents. The earlier version's folder stays
// in place and the usual one is not made.
test('a test can have all files in a folder of its own', () => {
  const { app } = createMemoryPlatform({ appDataPath: home })
  write(join(home, 'wembrix-ai/app.sqlite'))
  const folder = join(home, 'deep/down')
  expect(createUserData(app, { E2E_USER_DATA_DIR: folder })()).toBe(folder)
  expect(existsSync(folder)).toBe(true)
  expect(existsSync(join(home, 'wembrix-ai'))).toBe(true)
  expect(existsSync(join(home, 'Wembrix'))).toBe(false)
})

test('a checkout runs the native program that was built last, a release its own', () => {
  const program = { packageDirectory: 'native/widget', binaryName: 'Widget' }
  const debug = join(home, 'native/widget/.build/x86_64-apple-macosx/debug/Widget')
  const release = join(home, 'native/widget/.build/release/Widget')
  const find = createNativePrograms(createMemoryPlatform({ path: home }).app)
  // With nothing built yet, the answer is still a path, that of the debug build.
  expect(find(program)).toBe(debug)
  // The later modification time wins: release at 2000 is the only build at first, then debug at
  // 3000 overtakes it.
  write(release, 2000)
  expect(find(program)).toBe(release)
  write(debug, 3000)
  expect(find(program)).toBe(debug)

  const packaged = createMemoryPlatform({ isPackaged: true, packageResourcesPath: '/opt' })
  expect(createNativePrograms(packaged.app)(program)).toBe('/opt/native/Widget')
})

// An encoded slash survives the URL parser and only becomes a path step on decoding, so the check
// has to look at the resolved file. "%2e%2e%2f%2e%2e%2fresources-old/x" ends at
// "/app/resources-old/x", which begins with the root's text but not with the root and a separator.
test.each([
  ['res://icons/icon.svg', { file: '/app/resources/icons/icon.svg' }],
  ['res://icons/a%20b%23.svg', { file: '/app/resources/icons/a b#.svg' }],
  ['res://icons/../build/icon.png', { file: '/app/resources/icons/build/icon.png' }],
  ['res://../x', 404],
  ['res://icons/..%2f..%2fx', 404],
  ['res://icons/%2e%2e%2f%2e%2e%2fresources-old/x', 404],
  ['res://icons/%zz', 404],
  ['not an address', 404],
])('%s answers %j', (url, expected) => {
  const notFound = { status: 404, body: 'Resource not found' }
  expect(createResourceAnswers('/app/resources')(url)).toEqual(expected === 404 ? notFound : expected)
})

// The launches share one home, so the marker written by the first is found by the later ones.
test('starting with the computer is switched on once, and never by a checkout', () => {
  const platform = createMemoryPlatform({ isPackaged: true })
  const launch = () => createLaunchAtLogin(platform, () => home)
  launch().applyLaunchAtLoginDefault()
  expect(launch().getLaunchAtLogin()).toBe(true)
  expect(launch().setLaunchAtLogin(false)).toBe(false)
  launch().applyLaunchAtLoginDefault()
  expect(launch().getLaunchAtLogin()).toBe(false)

  const checkout = createMemoryPlatform()
  expect(createLaunchAtLogin(checkout, () => home).setLaunchAtLogin(true)).toBe(false)
  expect(checkout.state.loginItem.openAtLogin).toBe(false)
})
