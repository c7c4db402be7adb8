/*
 * Covers access to the text of other programs through a native module or, failing that, a command,
 * and the helpers that write the command's arguments and read its answers. `setUp` injects a fake
 * loader and a fake command, whose method 'by-command' shows which of the two did the work. A null
 * addon makes the loader throw; a partial one has just the methods that a test needs.
 */
import { expect, it, vi } from 'vitest'
import { DEFAULT_HOTKEYS } from '../../../shared/hotkeys/vocabulary'
import { buildReplaceTextContext, createAccessibilityText } from './accessibility'
import type { AccessibilityAddon } from './addon-types'
import { normalizeAxinsertResult, normalizeSelectionResult, toArguments } from './axinsert'

type Deps = Parameters<typeof createAccessibilityText>[0]

function setUp(
  addon: Partial<AccessibilityAddon> | null,
  {
    isPackaged = false,
    accessibility = true,
    hotkeys,
  }: Pick<Deps, 'hotkeys'> & { isPackaged?: boolean; accessibility?: boolean } = {},
) {
  const runAxinsert = vi.fn(async () => ({ success: true, method: 'by-command' }))
  const loadModule = vi.fn(() => {
    if (!addon) throw new Error('missing')
    return addon as AccessibilityAddon
  })
  const text = createAccessibilityText({
    platform: { can: { accessibility }, app: { isPackaged, packageResourcesPath: '/res', path: '/app' } },
    hotkeys,
    loadModule,
    runAxinsert,
  })
  return { text, runAxinsert, loadModule }
}

it('looks for the module once, in its place', async () => {
  // A packaged application may not fall back on the command, so each call fails, and all three
  // share a single attempt to load.
  const { text, loadModule } = setUp(null, { isPackaged: true })
  expect(await text.insertText('a')).toEqual({ success: false, error: 'FAILED' })
  expect(await text.copySelectedText()).toEqual({ success: false, error: 'FAILED' })
  expect(text.postCopyShortcut()).toBe(false)
  expect(loadModule.mock.calls).toEqual([['/res/native/wembrix_ax']])
  const off = setUp({}, { accessibility: false })
  await off.text.insertText('a')
  expect(off.loadModule).not.toHaveBeenCalled()
  expect(off.runAxinsert).not.toHaveBeenCalled()
})

it('tells the module what the user talks with, at once and whenever that changes', () => {
  const setHotkeys = vi.fn()
  const hotkeys = { getCurrentHotkeys: () => DEFAULT_HOTKEYS, onHotkeysChanged: vi.fn() }
  const { text } = setUp({ setHotkeys }, { hotkeys })
  // The module is loaded at first use, so creating the object hands over nothing yet.
  expect(setHotkeys).not.toHaveBeenCalled()
  text.loadMacAxAddon()
  const changed = { ...DEFAULT_HOTKEYS, pushToTalkHotKey: 'F13' }
  // Plays a change of hotkeys by calling the listener that was registered when the module loaded.
  hotkeys.onHotkeysChanged.mock.lastCall?.[0](changed)
  expect(setHotkeys.mock.calls).toEqual([[DEFAULT_HOTKEYS], [changed]])
})

it('hands over trimmed text of bounded length, never half a character', async () => {
  const insertText = vi.fn(() => ({ success: true }))
  const { text } = setUp({ insertText })
  expect(await text.insertText('  \n')).toEqual({ success: false, error: 'FAILED' })
  expect(insertText).not.toHaveBeenCalled()
  // Trimmed, this is 499,999 letters, an emoji of two code units and a b. The cut at 500,000 goes
  // through the emoji, and its remaining half is dropped, so exactly the letters arrive.
  await text.insertText(` ${'a'.repeat(499_999)}😀b`, { undoFirst: true })
  expect(insertText).toHaveBeenCalledWith('a'.repeat(499_999), true, false, undefined)
})

it('lets the command try when the module throws, and a rejection reach the caller', async () => {
  // A direct throw leaves no answer, so the command gets its turn. The rejected promise further
  // down is an answer already, and goes to the caller as it is.
  const thrown = setUp({
    insertText: () => {
      throw new Error('gone')
    },
  })
  expect(await thrown.text.insertText('a')).toEqual({ success: true, method: 'by-command' })
  const rejected = setUp({ insertText: () => Promise.reject(new Error('gone')) })
  await expect(rejected.text.insertText('a')).rejects.toThrow('gone')
  expect(rejected.runAxinsert).not.toHaveBeenCalled()
})

it('remembers how an inserted text begins and ends', () => {
  const range = { location: 3, length: 200 }
  // 63 + 2 + 135 = 200 code units. The first 64 end inside the emoji, whose half is dropped, which
  // leaves 63 letters; the last 64 lie wholly among the b's.
  const text = `${'a'.repeat(63)}😀${'b'.repeat(135)}`
  expect(buildReplaceTextContext({ success: true, range, appBundleId: 'Gedit' }, text)).toEqual({
    appBundleId: 'Gedit',
    range,
    expectedPrefix: 'a'.repeat(63),
    expectedSuffix: 'b'.repeat(64),
  })
  // Without a bundle id, or after a failed insert, a later replace would have nothing to go by.
  expect(buildReplaceTextContext({ success: true, range }, text)).toBeNull()
  expect(buildReplaceTextContext({ success: false, range, appBundleId: 'Gedit' }, text)).toBeNull()
})

it('speaks the language of the command', () => {
  expect(
    toArguments({
      operation: 'replace',
      text: 'new',
      range: { location: 4, length: 2 },
      appBundleId: 'Gedit',
      expectedPrefix: 'ol',
      expectedSuffix: 'ld',
    }).join(' '),
  ).toBe('--replace-range 4 2 --expected-bundle-id Gedit --expected-prefix ol --expected-suffix ld new')
  // The command may answer with a bare word as well as with JSON, and the line break after it is
  // ignored.
  expect(normalizeAxinsertResult(false, 'NO_FOCUSED_FIELD\n')).toMatchObject({ error: 'NO_FOCUSED_FIELD' })
  // An unknown status turns into FAILED, while the bundle id that came with it is kept.
  expect(normalizeAxinsertResult(false, '{"status":"NO_WAY","appBundleId":"A"}')).toMatchObject({
    success: false,
    error: 'FAILED',
    appBundleId: 'A',
  })
  // The length is a string, so the whole range is discarded rather than converted; the insert
  // still counts as a success.
  expect(
    normalizeAxinsertResult(
      true,
      '{"status":"inserted","verified":false,"range":{"location":1,"length":"2"}}',
    ),
  ).toEqual({ success: true, method: 'inserted', appBundleId: undefined, verified: false, range: undefined })
  expect(normalizeSelectionResult(true, '{"status":"SELECTED_TEXT","text":" a "}')).toMatchObject({
    text: 'a',
  })
  // A selection of blanks is empty once trimmed, and so an error although the command succeeded.
  expect(normalizeSelectionResult(true, '{"status":"SELECTED_TEXT","text":" "}')).toMatchObject({
    error: 'FAILED',
  })
  expect(normalizeSelectionResult(false, 'NO_SELECTION')).toMatchObject({ error: 'NO_SELECTION' })
})
