// Puts finished text into the program that the user is typing in, or else on the clipboard with a word on how to
// get it from there.

import type { AppWindow, Platform } from '../../../platform'
import { NO_SERVICE_TO_INSERT_WITH } from '../../../shared/accessibility-service'
import { fitIntoSentence } from '../../../shared/text/sentence'
import { spacesAround } from '../../../shared/text/spacing'
import type { SystemPasteInput, SystemPasteReplaceInput, SystemPasteResult } from '../../ipc/schemas'
import type { RunTool } from '../tools'
import type { AccessibilityText } from './accessibility'
import type { Destination, TextInsertionResult } from './addon-types'
import { neighboursOfCaret } from './caret-in-page'
import type { ReplaceablePaste } from './replaceable-paste'
import { SEND_KEYS_SCRIPT } from './windows-keys'

const EMPTY_TEXT = 'Nothing to paste (empty transcript).'
const NOT_REMOVED = "Wembrix couldn't remove the selected text."
const CLIPBOARD_HELD_MS = 250
/** The user has gone somewhere else: the card puts the text on the clipboard as soon as it comes up. */
const LEFT_TO_CARD: SystemPasteResult = { success: true, clipboardOnly: true }

/** Watches what the user corrects in a text after it was pasted. */
export interface PasteCorrections {
  startPasteCorrectionWatch(result: TextInsertionResult, insertedText: string): void
  finalizePasteCorrectionWatch(): void
  /** A text went into the main window, which watches it itself. */
  notifyOwnWindowPaste(text: string): void
}

interface PasteDeps {
  platform: Pick<Platform, 'name' | 'can' | 'clipboard' | 'permissions' | 'power'>
  accessibility: Pick<
    AccessibilityText,
    'insertText' | 'removeSelection' | 'replaceTextInRange' | 'hasMovedOn'
  >
  lastPaste: ReplaceablePaste
  corrections: PasteCorrections
  waitForCopySelectionIdle(): Promise<unknown>
  /** Tells the windows that a permission is missing. */
  refreshPermissions(): void
  isOnboardingTrainingMode(): boolean
  getMainWindow(): AppWindow | null
  runTool: RunTool
  /** A text could not be inserted, for a reason that nobody foresaw. */
  onFailure(error: unknown): void
}

export function createPaste(deps: PasteDeps) {
  const { platform, accessibility, lastPaste, corrections } = deps
  const { clipboard } = platform
  const pasteKey = platform.name === 'darwin' ? '⌘V' : 'Ctrl+V'
  const accessibilityText =
    platform.name === 'linux'
      ? NO_SERVICE_TO_INSERT_WITH
      : `Accessibility permission required. Enable System Settings → Privacy & Security → Accessibility for Wembrix, then press ${pasteKey}.`
  const focusText = `Click a text field first, then press ${pasteKey} to paste.`

  /** The text of the failure, or null. */
  async function writeClipboardText(text: string): Promise<string | null> {
    try {
      await clipboard.writeText(text)
      return null
    } catch (error) {
      return (error instanceof Error && error.message) || 'Failed to write to clipboard.'
    }
  }

  async function leaveOnClipboard(text: string, error?: string): Promise<SystemPasteResult> {
    const failure = await writeClipboardText(text)
    if (failure) return { success: false, error: failure }
    return { success: true, clipboardOnly: true, ...(error && { error }) }
  }

  function giveUp(text: string, error?: string): Promise<SystemPasteResult> {
    lastPaste.clear()
    return leaveOnClipboard(text, error)
  }

  async function finish(
    result: TextInsertionResult,
    text: string,
    preserveClipboard?: boolean,
  ): Promise<SystemPasteResult> {
    if (result.error === 'MOVED_ON') return LEFT_TO_CARD
    if (!result.success) {
      const reasons: Record<string, string> = {
        NO_ACCESSIBILITY: accessibilityText,
        NO_FOCUSED_FIELD: focusText,
      }
      return giveUp(text, reasons[result.error ?? ''])
    }
    const { verified, inserted = text, awaited = text } = result
    lastPaste.remember(result, inserted)
    corrections.startPasteCorrectionWatch(result, inserted)
    // A terminal that comes late for the text would run the line breaks of the one that was said.
    if (preserveClipboard === false || verified === false) await writeClipboardText(awaited)
    // Most programs that are pasted into show nobody whether the text stands there.
    return { success: true, ...(verified !== undefined && { verified }) }
  }

  /** What stands in the way of inserting anywhere, if anything does. */
  async function refuse(text: string): Promise<SystemPasteResult | null> {
    if (!platform.permissions.isTrustedForAccessibility()) {
      deps.refreshPermissions()
      return giveUp(text, accessibilityText)
    }
    if (deps.isOnboardingTrainingMode()) return { ...(await leaveOnClipboard(text)), verified: false }
    return platform.power.isLocked() ? LEFT_TO_CARD : null
  }

  function getFocusedMainWindow(): AppWindow | null {
    const window = deps.getMainWindow()
    return window && !window.isDestroyed() && window.isFocused() ? window : null
  }

  /** To be asked before the main window's text is changed. For other programs' text, their module asks itself. */
  const hasMovedOn = ({ place, selected }: Partial<Destination> = {}): Promise<boolean> =>
    accessibility.hasMovedOn(place ?? null, selected)

  async function insert(
    { preserveClipboard, resetFormatting }: SystemPasteInput,
    text: string,
    destination?: Destination,
  ): Promise<SystemPasteResult> {
    const refused = await refuse(text)
    if (refused) return refused
    const window = getFocusedMainWindow()
    if (window) {
      if (await hasMovedOn(destination)) return LEFT_TO_CARD
      const neighbours = await neighboursOfCaret(window)
      if (!neighbours) return giveUp(text, focusText)
      const fitted = fitIntoSentence(text, neighbours)
      const { before, after } = spacesAround(fitted, neighbours)
      const typed = await window.page.insertText(before + fitted + after).then(
        () => true,
        () => false,
      )
      if (typed) {
        lastPaste.clear()
        corrections.notifyOwnWindowPaste(fitted)
        if (preserveClipboard === false) await writeClipboardText(text)
        return { success: true, verified: true }
      }
    }
    const inserted = await accessibility.insertText(text, { resetFormatting, destination })
    return finish(inserted, text, preserveClipboard)
  }

  async function replace(
    { preserveClipboard }: SystemPasteReplaceInput,
    text: string,
  ): Promise<SystemPasteResult> {
    const refused = await refuse(text)
    if (refused) return refused
    const window = getFocusedMainWindow()
    if (window && !(await neighboursOfCaret(window))) return giveUp(text, focusText)
    const previous = lastPaste.getActive()
    if (previous) {
      const replaced = await accessibility.replaceTextInRange(text, previous).catch(() => null)
      if (replaced?.success) return finish(replaced, text, preserveClipboard)
    }
    return finish(await accessibility.insertText(text, { undoFirst: true }), text, preserveClipboard)
  }

  /** On Windows the paste keys are sent by a script, and what the clipboard held comes back after them. */
  async function pasteByKeys(
    text: string,
    script: string,
    preserveClipboard?: boolean,
  ): Promise<SystemPasteResult> {
    if (platform.name !== 'win32') return leaveOnClipboard(text)
    const before = preserveClipboard === false ? null : await clipboard.save().catch(() => null)
    const failure = await writeClipboardText(text)
    if (failure) return { success: false, error: failure }
    const { ok } = await deps.runTool('powershell', ['-NoProfile', '-Command', script])
    if (!ok) return { success: true, clipboardOnly: true }
    if (before)
      setTimeout(async () => {
        try {
          if ((await clipboard.readText()) === text) await clipboard.restore(before)
        } catch {
          // The text stays on the clipboard, which does no harm.
        }
      }, CLIPBOARD_HELD_MS)
    return { success: true }
  }

  async function paste(
    text: string,
    byAccessibility: (text: string) => Promise<SystemPasteResult>,
    byKeys: (text: string) => Promise<SystemPasteResult>,
  ): Promise<SystemPasteResult> {
    await deps.waitForCopySelectionIdle()
    const trimmed = text.trim()
    if (!trimmed) return { success: false, error: EMPTY_TEXT }
    try {
      corrections.finalizePasteCorrectionWatch()
      return await (platform.can.accessibility ? byAccessibility(trimmed) : byKeys(trimmed))
    } catch (error) {
      deps.onFailure(error)
      return giveUp(trimmed)
    }
  }

  /** What is selected goes, and nothing takes its place. The clipboard is no help there. */
  async function remove(destination?: Destination): Promise<SystemPasteResult> {
    await deps.waitForCopySelectionIdle()
    if (platform.power.isLocked()) return { success: false, error: NOT_REMOVED }
    corrections.finalizePasteCorrectionWatch()
    lastPaste.clear()
    const window = getFocusedMainWindow()
    if (window && (await hasMovedOn(destination))) return { success: false, error: NOT_REMOVED }
    const removed = await (window
      ? window.page.evaluate(`document.execCommand('delete')`).catch(() => false)
      : accessibility.removeSelection(destination).then(({ success }) => success))
    return removed ? { success: true, verified: true } : { success: false, error: NOT_REMOVED }
  }

  return {
    systemRemoveSelection: remove,
    /** With a destination, the text goes in only while the user is there. */
    systemPasteText: (input: SystemPasteInput, destination?: Destination): Promise<SystemPasteResult> =>
      paste(
        input.text,
        (text) => insert(input, text, destination),
        (text) => pasteByKeys(text, SEND_KEYS_SCRIPT.paste, input.preserveClipboard),
      ),
    /** Puts the text in the place of the last paste. */
    systemPasteReplaceText: (input: SystemPasteReplaceInput): Promise<SystemPasteResult> =>
      paste(
        input.text,
        (text) => replace(input, text),
        (text) => pasteByKeys(text, SEND_KEYS_SCRIPT.undoAndPaste, input.preserveClipboard),
      ),
  }
}
