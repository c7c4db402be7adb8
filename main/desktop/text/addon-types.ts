import type { UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import type { ScreenContext, ScreenContextOptions } from '../../ipc/schemas'

/** A stretch of a field's text, in UTF-16 units. */
export interface TextRange {
  location: number
  length: number
}

export type TextErrorWord = 'NO_ACCESSIBILITY' | 'NO_FOCUSED_FIELD' | 'NO_SELECTION' | 'MOVED_ON' | 'FAILED'

export interface TextInsertionResult {
  success: boolean
  /** How the text got there; for the log, never to be interpreted. */
  method?: string
  error?: TextErrorWord
  /** The app that held the focused field, when known; also after a failure. */
  appBundleId?: string
  /** False when the text was sent but its arrival could not be confirmed. */
  verified?: boolean
  /** What lies on the clipboard for a program that may still come for it. Nothing else may take its place. */
  awaited?: string
  /** The text as it went in, where it had to fit into a sentence. */
  inserted?: string
  /** Where exactly the inserted text stands. */
  range?: TextRange
  /** The selected text, when a selection was read. */
  text?: string
  /** Where on the screen that ends, if its program tells. */
  end?: Bounds
}

export interface Bounds {
  x: number
  y: number
  width: number
  height: number
}

/** What must still hold of a field before a stretch of it may be replaced. */
export interface ReplaceTextContext {
  appBundleId: string
  range: TextRange
  expectedPrefix: string
  expectedSuffix: string
}

export interface TextAroundRangeRequest {
  range: TextRange
  /** Units to read on each side of the range. */
  margin: number
  appBundleId: string
  /** Reads no other field than the last time, whichever has the keyboard by now. */
  isSameField?: boolean
}

export interface TextAroundRangeResult {
  success: boolean
  text?: string
  /** Where `text` begins in the field. */
  windowStart?: number
  reachedEnd?: boolean
  /** Where the caret stands in the field, when the program tells. */
  caret?: number
  /** "NOT_IN_FRONT": the field can't be written in now. "FAILED": nobody knows what stands there. */
  error?: 'NOT_IN_FRONT' | 'FAILED'
}

/** What was last selected in any program; it may be long since it was. */
export interface MarkedText {
  text: string
  /** Another one each time that something is selected, be it the same text again. */
  mark: number
}

/** Where the next text would go. The module remembers more of it by its number. */
export interface Place {
  id: number
  window: number
}

/** Where a text belongs. */
export interface Destination {
  place: Place
  /** What it is to replace there. */
  selected?: string
}

/** The module that reaches into the text of other programs. */
export interface AccessibilityAddon {
  /** Puts text at the caret, in place of the selection; an empty one only removes that. */
  insertText(
    text: string,
    undoFirst: boolean,
    resetFormatting: boolean,
    destination?: Destination,
  ): TextInsertionResult | Promise<TextInsertionResult>
  replaceTextInRange(
    request: ReplaceTextContext & { text: string },
  ): TextInsertionResult | Promise<TextInsertionResult>
  /** A program that doesn't tell may be made to copy, by somebody who uses the text right now. */
  copySelectedText(mayCopy?: boolean): TextInsertionResult | Promise<TextInsertionResult>
  /** Not every desktop keeps it. */
  readMarkedText?(): Promise<MarkedText>
  readTextAroundRange?(
    request: TextAroundRangeRequest,
  ): TextAroundRangeResult | Promise<TextAroundRangeResult>
  /** What the user talks with from now on: these keys neither move the caret nor take a selection away. */
  setHotkeys?(hotkeys: UserHotkeys): void
  notePlace?(): Promise<Place | null>
  /** Whether the user has gone somewhere else since, or that text is no longer what is selected there. */
  hasMovedOn?(place: Place, selected?: string): Promise<boolean>
  /** Throws when the keys were not sent. */
  postCopyShortcut?(): void
  getScreenContext?(options?: ScreenContextOptions): ScreenContext
  getScreenContextAsync?(options?: ScreenContextOptions): Promise<ScreenContext>
}
