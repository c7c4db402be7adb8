/*
 * Tests the list of installed applications with a fake source and a clock moved by hand, the
 * system's name as a pure function, and the bundle reader on real files in a temporary folder.
 * That folder is made before each test and removed after it, also for the tests that don't use it.
 * The bundle test replaces the external tools, so neither plutil nor sips has to be on the
 * machine.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { InstalledApp } from '../../../platform'
import { createBundles } from './bundles'
import { formatOsName } from './device-info'
import { createInstalledApps } from './installed-apps'

const app = (id: string, label: string, ...categories: string[]): InstalledApp => ({
  id,
  label,
  icon: null,
  categories,
})

it('offers what people dictate into, and knows all that is installed', async () => {
  // zed stays although it is a 'utility', since only 'utilities' is excluded. Chess and Mines go
  // by category, CALCULATOR by its label, which is compared in lower case. Notes stays despite
  // 'utilities' because its id is one of the application's own.
  const list = vi.fn(async () => [
    app('z', 'zed', 'utility', 'texteditor'),
    app('g', 'Chess', 'games'),
    app('m', 'Mines', 'gnome', 'game', 'logicgame'),
    app('c', 'CALCULATOR'),
    app('ai.wembrix.notes', 'Notes', 'utilities'),
  ])
  const open = vi.fn(async () => true)
  let now = 0
  const apps = createInstalledApps({ source: { list, open }, platform: 'linux', now: () => now })
  expect((await apps.getInstalledApps()).map((each) => each.appLabel)).toEqual(['Notes', 'zed'])
  expect(await apps.getInstalledPackageIds()).toEqual(['z', 'g', 'm', 'c', 'ai.wembrix.notes'])
  // The id is trimmed before the lookup, and 'other' is refused without reaching `open`, so that
  // mock sees one call.
  expect([await apps.openInstalledApp(' g '), await apps.openInstalledApp('other')]).toEqual([true, false])
  expect(open).toHaveBeenCalledOnce()
  // The list was built at 0 and is kept for 300,000 ms: at 299,999 it is still shared, at 300,000
  // it is read again.
  now = 299_999
  await apps.getInstalledApps()
  expect(list).toHaveBeenCalledOnce()
  now = 300_000
  await apps.getInstalledApps()
  expect(list).toHaveBeenCalledTimes(2)
})

it('names the operating system', () => {
  expect([formatOsName('darwin', ''), formatOsName('linux', ' 12 '), formatOsName('beos', '5')]).toEqual([
    'macOS',
    'Linux 12',
    'beos 5',
  ])
})

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'bundles-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

it('reads application bundles, the first of two alike', async () => {
  const bundle = (path: string, info: object) => {
    mkdirSync(join(folder, path, 'Contents/Resources'), { recursive: true })
    writeFileSync(join(folder, path, 'Contents/Info.plist'), JSON.stringify(info))
  }
  // Both identifiers are 'mail' once trimmed, and folder a is listed first, so its bundle wins. It
  // has no CFBundleName, and gets its label from Mail.app.
  bundle('a/Mail.app', { CFBundleIdentifier: ' mail ', CFBundleIconFile: 'Own' })
  bundle('b/Mail.app', { CFBundleIdentifier: 'mail', CFBundleName: 'Second' })
  bundle('b/Game.app', {
    CFBundleIdentifier: 'game',
    CFBundleName: 'Game',
    LSApplicationCategoryType: 'public.app.GAMES',
  })
  // Without an identifier it has to stay out of the result, just as the folder 'none', which
  // doesn't exist, must not make the list fail.
  bundle('b/Broken.app', {})
  writeFileSync(join(folder, 'a/Mail.app/Contents/Resources/Own.icns'), '')

  const png = Buffer.alloc(90, 1)
  const bundles = createBundles({
    folders: [join(folder, 'a'), join(folder, 'none'), join(folder, 'b')],
    images: { fromFile: async () => null, ofFile: async () => null },
    // Stand-ins: the property lists are JSON already, and every icon converts to the same picture.
    runTool: async (tool, args) => {
      // The fakes depend on the order of arguments: the last is the file to read for plutil and
      // the file to write for sips.
      if (tool === 'plutil') return { ok: true, output: readFileSync(args.at(-1) as string, 'utf8') }
      if (tool === 'sips') writeFileSync(args.at(-1) as string, png)
      return { ok: true, output: '' }
    },
  })
  expect(await bundles.list()).toEqual([
    { id: 'mail', label: 'Mail', icon: `data:image/png;base64,${png.toString('base64')}`, categories: [] },
    { id: 'game', label: 'Game', icon: null, categories: ['games'] },
  ])
})
