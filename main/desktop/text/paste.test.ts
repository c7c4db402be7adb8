/*
 * Runs the paste functions against an in-memory platform and mocked accessibility calls, and
 * checks what they return as well as what the clipboard holds afterwards. A fresh `desk` is built
 * before each test under fake timers; a test then steers it by changing mock replies, `state` or
 * the platform. The memory of the last paste is the real one, so within a test an earlier paste
 * affects a later replacement. The groups cover other programs' fields, the application's own
 * window, replacing, and the ways without accessibility.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { AppWindow, Platform } from '../../../platform'
import { createMemoryPlatform } from '../../../platform/memory'
import type { TextInsertionResult } from './addon-types'
import { createPaste } from './paste'
import { createReplaceablePaste } from './replaceable-paste'

/**
 * The reply of the accessibility mocks unless a test sets another. Being verified, it gives no
 * reason to touch the clipboard, and its length of 4 fits the word "text" that most tests paste.
 */
const inserted: TextInsertionResult = {
  success: true,
  verified: true,
  appBundleId: 'Gedit',
  range: { location: 5, length: 4 },
}
const FOCUS_TEXT = 'Click a text field first, then press Ctrl+V to paste.'

/**
 * `accessibility` decides whether pasting goes through the accessibility calls or through keys and
 * clipboard. The permission is a separate matter, changed later through `platform.state`.
 */
function setUp({ name = 'linux' as Platform['name'], accessibility = true } = {}) {
  const platform = createMemoryPlatform({ name, can: { accessibility } })
  const calls = {
    insertText: vi.fn(async (_text: string, _options?: object) => inserted),
    removeSelection: vi.fn(async () => inserted),
    replaceTextInRange: vi.fn(async () => inserted),
    hasMovedOn: vi.fn(async () => false),
    start: vi.fn(),
    finish: vi.fn(),
    refreshPermissions: vi.fn(),
    runTool: vi.fn(async () => ({ ok: true, output: '' })),
    onFailure: vi.fn(),
  }
  // Read through functions on every paste, so a test can change these after `createPaste` has run.
  const state = { training: false, window: null as AppWindow | null }
  const { systemPasteText, systemPasteReplaceText, systemRemoveSelection } = createPaste({
    platform,
    accessibility: calls,
    lastPaste: createReplaceablePaste(),
    corrections: {
      startPasteCorrectionWatch: calls.start,
      finalizePasteCorrectionWatch: calls.finish,
      notifyOwnWindowPaste: vi.fn(),
    },
    waitForCopySelectionIdle: async () => {},
    refreshPermissions: calls.refreshPermissions,
    isOnboardingTrainingMode: () => state.training,
    getMainWindow: () => state.window,
    runTool: calls.runTool,
    onFailure: calls.onFailure,
  })
  return { platform, calls, state, systemPasteText, systemPasteReplaceText, systemRemoveSelection }
}
let desk: ReturnType<typeof setUp>
const onClipboard = () => desk.platform.clipboard.readText()

// With fake timers, the clipboard's return and the end of the half minute come only when a test
// moves the clock.
beforeEach(() => {
  vi.useFakeTimers()
  desk = setUp()
})
afterEach(() => void vi.useRealTimers())

// The clipboard is written only if the caller gives up preserving it or `verified` is exactly
// false. A reply without `verified` doesn't count as doubt, so "mine" survives it.
it('inserts and leaves the clipboard alone, unless told otherwise or unsure', async () => {
  await desk.platform.clipboard.writeText('mine')
  expect(await desk.systemPasteText({ text: ' text ' })).toEqual({ success: true, verified: true })
  expect(desk.calls.start).toHaveBeenCalledWith(inserted, 'text')
  expect(await onClipboard()).toBe('mine')
  desk.calls.insertText.mockResolvedValue({ success: true } as typeof inserted)
  expect(await desk.systemPasteText({ text: 'into a field that nobody can read' })).toEqual({ success: true })
  expect(await onClipboard()).toBe('mine')
  await desk.systemPasteText({ text: 'kept', preserveClipboard: false })
  expect(await onClipboard()).toBe('kept')
  desk.calls.insertText.mockResolvedValue({ ...inserted, verified: false })
  expect(await desk.systemPasteText({ text: 'unsure' })).toEqual({ success: true, verified: false })
  expect(await onClipboard()).toBe('unsure')
  // `awaited` goes to the clipboard instead of the pasted text, so the line break is gone from
  // what a terminal may still fetch.
  desk.calls.insertText.mockResolvedValue({ ...inserted, verified: false, awaited: 'for a terminal' })
  await desk.systemPasteText({ text: 'for a\nterminal' })
  expect(await onClipboard()).toBe('for a terminal')
})

// The check comes before the running correction watch is ended, so an empty text leaves that watch
// going.
it('refuses an empty text before it touches anything', async () => {
  expect(await desk.systemPasteText({ text: ' \n' })).toEqual({
    success: false,
    error: 'Nothing to paste (empty transcript).',
  })
  expect(desk.calls.finish).not.toHaveBeenCalled()
})

// Three ways lead to the same result: the accessibility call reports `MOVED_ON`, the main window
// finds that the user has moved on, or the screen is locked. None of them writes to the clipboard.
it('leaves a text to the card, and the clipboard alone, when nobody is where it belongs', async () => {
  const destination = { place: { id: 1, window: 1 }, selected: 'old' }
  await desk.platform.clipboard.writeText('mine')
  desk.calls.insertText.mockResolvedValue({ success: false, error: 'MOVED_ON' })
  const leftToCard = { success: true, clipboardOnly: true }
  expect(await desk.systemPasteText({ text: 'text' }, destination)).toEqual(leftToCard)
  expect(desk.calls.insertText).toHaveBeenCalledWith('text', { destination })
  // This window has no page. If the caret were looked up before `hasMovedOn`, the lookup would
  // yield null and the text would land on the clipboard with a message.
  desk.state.window = { isDestroyed: () => false, isFocused: () => true } as AppWindow
  desk.calls.hasMovedOn.mockResolvedValue(true)
  expect(await desk.systemPasteText({ text: 'text' }, destination)).toEqual(leftToCard)
  expect(await desk.systemRemoveSelection(destination)).toMatchObject({ success: false })
  // The lock is checked before the window is considered, so it holds without a destination too.
  vi.spyOn(desk.platform.power, 'isLocked').mockReturnValue(true)
  expect(await desk.systemPasteText({ text: 'text' })).toEqual(leftToCard)
  expect(await desk.systemRemoveSelection()).toMatchObject({ success: false })
  expect(desk.calls.removeSelection).not.toHaveBeenCalled()
  expect(await onClipboard()).toBe('mine')
})

// `FAILED` has no message of its own, so the result carries no `error`, though the text is on the
// clipboard as in the other cases.
it.each([
  ['NO_ACCESSIBILITY', expect.stringMatching(/^Your desktop's accessibility service.*: press Ctrl\+V\.$/)],
  ['NO_FOCUSED_FIELD', FOCUS_TEXT],
  ['FAILED', undefined],
] as const)('leaves the text on the clipboard after %s', async (error, message) => {
  desk.calls.insertText.mockResolvedValue({ success: false, error })
  const result = await desk.systemPasteText({ text: 'text' })
  expect(result).toMatchObject({ success: true, clipboardOnly: true })
  expect(result.error).toEqual(message)
  expect(await onClipboard()).toBe('text')
})

// Two failures in a row: the rejected insertion goes to `onFailure`, while the caller gets the
// message of the clipboard, the last resort that failed as well.
it('says so when not even the clipboard takes the text', async () => {
  desk.calls.insertText.mockRejectedValue(new Error('gone'))
  vi.spyOn(desk.platform.clipboard, 'writeText').mockRejectedValue(new Error('The clipboard is busy.'))
  expect(await desk.systemPasteText({ text: 'text' })).toEqual({
    success: false,
    error: 'The clipboard is busy.',
  })
  expect(desk.calls.onFailure).toHaveBeenCalledWith(new Error('gone'))
})

it('never inserts without permission or while the user practises', async () => {
  desk.state.training = true
  expect(await desk.systemPasteText({ text: 'a' })).toEqual({
    success: true,
    clipboardOnly: true,
    verified: false,
  })
  // Training is still on here. The permission is checked first, which is why `refreshPermissions`
  // is called this time.
  desk.platform.state.accessibility = false
  expect(await desk.systemPasteText({ text: 'a' })).toMatchObject({ clipboardOnly: true })
  expect(desk.calls.refreshPermissions).toHaveBeenCalled()
  expect(desk.calls.insertText).not.toHaveBeenCalled()
})

describe('with the main window in front', () => {
  // What the page answers about its caret; each test sets it before pasting.
  let neighbours: [before: string, after: string] | null
  const insertText = vi.fn(async (_text: string) => {})
  beforeEach(() => {
    // The mock is shared by the group, so calls from an earlier test would otherwise be counted
    // again.
    insertText.mockClear()
    const page = { evaluate: async () => neighbours, insertText }
    desk.state.window = { isDestroyed: () => false, isFocused: () => true, page } as unknown as AppWindow
  })

  // An empty field needs no spaces. Between "." and "T", "Two." gets one on each side and is typed
  // as " Two. ".
  it('types into its page, with spaces between its text and what stands there', async () => {
    neighbours = ['', '']
    expect(await desk.systemPasteText({ text: 'One.' })).toEqual({ success: true, verified: true })
    neighbours = ['.', 'T']
    await desk.systemPasteText({ text: 'Two.' })
    expect(insertText.mock.calls).toEqual([['One.'], [' Two. ']])
    expect(desk.calls.insertText).not.toHaveBeenCalled()
  })

  // Null stands for a page without a focused field. Replacing stops there as well, before it looks
  // for a previous paste.
  it('asks for a field where there is none', async () => {
    neighbours = null
    expect(await desk.systemPasteText({ text: 'a' })).toMatchObject({
      clipboardOnly: true,
      error: FOCUS_TEXT,
    })
    expect(await desk.systemPasteReplaceText({ text: 'a' })).toMatchObject({ error: FOCUS_TEXT })
  })
})

describe('replacing the last paste', () => {
  // After exactly 30,000 ms the paste can still be replaced by its range. Another 30,001 ms after
  // that it can't, so the text is inserted with `undoFirst` and the number of range replacements
  // stays at 1.
  it('finds it again for half a minute, then takes it back', async () => {
    await desk.systemPasteText({ text: 'text' })
    vi.advanceTimersByTime(30_000)
    expect(await desk.systemPasteReplaceText({ text: 'newer' })).toEqual({ success: true, verified: true })
    expect(desk.calls.replaceTextInRange).toHaveBeenCalledWith(
      'newer',
      expect.objectContaining({ appBundleId: 'Gedit', range: inserted.range, expectedPrefix: 'text' }),
    )
    vi.advanceTimersByTime(30_001)
    await desk.systemPasteReplaceText({ text: 'newest' })
    expect(desk.calls.replaceTextInRange).toHaveBeenCalledTimes(1)
    expect(desk.calls.insertText).toHaveBeenLastCalledWith('newest', { undoFirst: true })
  })

  // A rejected replacement is swallowed and followed by an insertion with `undoFirst`; the message
  // comes from that second failure.
  it('goes on to taking it back when its place has changed', async () => {
    await desk.systemPasteText({ text: 'text' })
    desk.calls.replaceTextInRange.mockRejectedValue(new Error('gone'))
    desk.calls.insertText.mockResolvedValue({ success: false, error: 'NO_FOCUSED_FIELD' })
    expect(await desk.systemPasteReplaceText({ text: 'newer' })).toMatchObject({
      clipboardOnly: true,
      error: FOCUS_TEXT,
    })
  })
})

describe('on Windows', () => {
  beforeEach(async () => {
    desk = setUp({ name: 'win32', accessibility: false })
    // Two formats are stored so that the next test can tell a full restore from one that brings
    // back only the plain text.
    await desk.platform.clipboard.write({ text: 'mine', html: '<b>mine</b>' })
  })

  it('gives the clipboard back after the keys', async () => {
    expect(await desk.systemPasteText({ text: 'text' })).toEqual({ success: true })
    expect(await onClipboard()).toBe('text')
    // Matches the time the clipboard is held. The async variant is needed because the timer's
    // callback awaits reading and restoring.
    await vi.advanceTimersByTimeAsync(250)
    expect([...desk.platform.state.clipboard.keys()]).toEqual(['text/plain', 'text/html'])
  })

  // The old content returns only if the clipboard still holds the pasted text; "newer" differs
  // from "text", so it stays.
  it('keeps what the user has copied in the meantime', async () => {
    await desk.systemPasteText({ text: 'text' })
    await desk.platform.clipboard.writeText('newer')
    await vi.advanceTimersByTimeAsync(250)
    expect(await onClipboard()).toBe('newer')
  })

  // Without a successful run of the script no restore is scheduled, and the user can still paste
  // by hand.
  it('leaves the text there when the keys fail', async () => {
    desk.calls.runTool.mockResolvedValue({ ok: false, output: '' })
    expect(await desk.systemPasteText({ text: 'text' })).toEqual({ success: true, clipboardOnly: true })
    await vi.advanceTimersByTimeAsync(250)
    expect(await onClipboard()).toBe('text')
  })
})

// On Linux without accessibility no keys are sent, so filling the clipboard is the whole job.
it('only fills the clipboard where nothing can be inserted', async () => {
  desk = setUp({ accessibility: false })
  expect(await desk.systemPasteText({ text: 'text' })).toEqual({ success: true, clipboardOnly: true })
  expect(await onClipboard()).toBe('text')
})
