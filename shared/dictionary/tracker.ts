// Follows a text that was put into a field through what its user does to it, by the text on both sides of it.

import { type CorrectionPair, detectDictionaryCorrections } from './correction'
import { tokenize, type Word, wordsOf } from './words'

const ANCHOR_CHARS = 200
const MAX_UNREADABLE_TICKS = 12
/** Whoever has not typed for so long has finished the correction. */
const IDLE_SETTLE_MS = 2000
/** People pause within a word: as long as the caret stands at it, it takes longer to be sure. */
const UNDER_CARET_SETTLE_MS = 6000

/** A stretch of a field's text, in UTF-16 units. */
interface TextRange {
  location: number
  length: number
}

interface FieldText {
  text: string
  /** Where `text` begins in the field. */
  start: number
  /** Whether it goes on to the end of the field. */
  reachedEnd: boolean
  /** Where the caret stands in the field. Missing when the program doesn't tell. */
  caret?: number
}

/** What a look at the field gave. A field in which nobody writes just now is "behind"; only a text tells of an edit. */
export type FieldLook = FieldText | 'behind' | 'not read'

export interface CorrectionTracker {
  range: TextRange
  /** The text as the field first showed it. */
  baseline: string
  before: string
  after: string
  /** What stood in its place at the last look. */
  lastObserved: string
  /** Where the caret is in it, if it is there. */
  caret: number | null
  lastChangeAt: number
  /** How often in a row the text was not found. */
  unreadableTicks: number
  /** What was put right in the block that was last looked through, unless that was reported. */
  found: { block: string; pairs: CorrectionPair[] }
}

/** A field may write quotes and spaces in its own way. */
const normalizeForCompare = (text: string): string =>
  text.replace(/[‘’]/g, "'").replace(/[“”]/g, '"').replace(/\s+/g, ' ').trim()

/** Null when the field does not hold the text where it was put. */
export function createCorrectionTracker(
  look: FieldText,
  range: TextRange,
  text: string,
  now: number,
): CorrectionTracker | null {
  const start = range.location - look.start
  const end = start + range.length
  if (start < 0 || end > look.text.length) return null
  const block = look.text.slice(start, end)
  if (normalizeForCompare(block) !== normalizeForCompare(text)) return null
  return {
    range,
    baseline: block,
    before: look.text.slice(Math.max(0, start - ANCHOR_CHARS), start),
    after: look.text.slice(end, end + ANCHOR_CHARS),
    lastObserved: block,
    caret: null,
    lastChangeAt: now,
    unreadableTicks: 0,
    found: { block, pairs: [] },
  }
}

export const nextReadRange = ({ range, lastObserved }: CorrectionTracker): TextRange => ({
  location: range.location,
  length: Math.max(range.length, lastObserved.length),
})

/** The occurrence closest to where it is expected, -1 for none. */
function nearestIndexOf(text: string, needle: string, expected: number): number {
  let nearest = -1
  for (let at = text.indexOf(needle); at !== -1; at = text.indexOf(needle, at + 1)) {
    if (nearest === -1 || Math.abs(at - expected) < Math.abs(nearest - expected)) nearest = at
  }
  return nearest
}

/** Where the block begins and ends in the text that was read; null when it is not there. */
function locateBlock(tracker: CorrectionTracker, look: FieldText): [number, number] | null {
  const { before, after, range, lastObserved } = tracker
  const { text } = look
  let start = 0
  if (before) {
    const at = nearestIndexOf(text, before, range.location - look.start - before.length)
    if (at === -1) return null
    start = at + before.length
  } else if (look.start !== 0) return null

  if (!after) return look.reachedEnd ? [start, text.length] : null
  const end = nearestIndexOf(text, after, start + lastObserved.length)
  return end < start ? null : [start, end]
}

/** A longer word of the text that was put there begins or ends so: the user is deleting it, or writing it anew. */
function isCutShort(word: string, baseline: string): boolean {
  const part = word.toLowerCase()
  return wordsOf(baseline).some(({ text }) => {
    const whole = text.toLowerCase()
    return whole.length > part.length && (whole.startsWith(part) || whole.endsWith(part))
  })
}

function findCorrections(tracker: CorrectionTracker): CorrectionPair[] {
  const { baseline, lastObserved: block, found } = tracker
  if (found.block !== block) tracker.found = { block, pairs: detectDictionaryCorrections(baseline, block) }
  return tracker.found.pairs
}

/** The corrected word at which the caret stands: it may be half written, or half deleted. */
function openWord(tracker: CorrectionTracker): Word | undefined {
  const { lastObserved, caret } = tracker
  if (caret === null) return undefined
  const corrected = findCorrections(tracker).flatMap(({ to }) => tokenize(to))
  return wordsOf(lastObserved).find(
    ({ text, start, end }) => start <= caret && caret <= end && corrected.includes(text),
  )
}

/** Whether the user has put something right since the last report, and has left it alone for a while. */
export function isSettled(tracker: CorrectionTracker, now: number, isBehind = false): boolean {
  const quietMs = now - tracker.lastChangeAt
  if (quietMs < IDLE_SETTLE_MS || findCorrections(tracker).length === 0) return false
  const word = openWord(tracker)
  if (!word) return true
  // A word at the caret may be unfinished: its user may even be looking it up in another window.
  return !isBehind && quietMs >= UNDER_CARET_SETTLE_MS && !isCutShort(word.text, tracker.baseline)
}

/** Takes note of what the field shows now; "gone" when the text is not there any more. */
export function observeRead(tracker: CorrectionTracker, look: FieldText, now: number): 'there' | 'gone' {
  const place = locateBlock(tracker, look)
  if (!place) return ++tracker.unreadableTicks >= MAX_UNREADABLE_TICKS ? 'gone' : 'there'
  tracker.unreadableTicks = 0
  const [start, end] = place
  const block = look.text.slice(start, end)
  if (!block.trim()) return 'gone'
  const caret = look.caret === undefined ? -1 : look.caret - look.start
  tracker.caret = caret >= start && caret <= end ? caret - start : null
  if (block !== tracker.lastObserved) {
    tracker.lastObserved = block
    tracker.lastChangeAt = now
  }
  return 'there'
}

export function markReported(tracker: CorrectionTracker): void {
  tracker.found = { block: tracker.lastObserved, pairs: [] }
}

/**
 * What the user has made of the text when there is no time to wait any longer. A word that is only begun, or
 * nearly deleted, is left out.
 */
export function finishedText(tracker: CorrectionTracker, isGone: boolean): string {
  const { lastObserved: block, baseline } = tracker
  if (findCorrections(tracker).length === 0) return baseline
  const word = openWord(tracker)
  if (!word || !(isGone || isCutShort(word.text, baseline))) return block
  return block.slice(0, word.start) + block.slice(word.end)
}
