// Follows a pasted text through what its user does to it, by the text on both sides of it.

import { IDLE_SETTLE_MS, WATCH_MAX_AGE_MS } from '../../shared/dictionary/watch-limits'
import type { TextAroundRangeResult, TextRange } from '../desktop/text/addon-types'

const ANCHOR_CHARS = 200
const MAX_UNREADABLE_TICKS = 12

export interface CorrectionTracker {
  appBundleId: string
  range: TextRange
  /** The pasted text as the field first showed it. */
  baseline: string
  before: string
  after: string
  lastObserved: string
  lastChangeAt: number
  startedAt: number
  /** How often in a row it was not found. */
  unreadableTicks: number
}

/** A field may write quotes and spaces in its own way. */
const normalizeForCompare = (text: string): string =>
  text.replace(/[‘’]/g, "'").replace(/[“”]/g, '"').replace(/\s+/g, ' ').trim()

export const hasEdit = ({ lastObserved, baseline }: CorrectionTracker): boolean => lastObserved !== baseline

/** Null when the field does not hold the text where it was put. */
export function createCorrectionTracker(
  read: TextAroundRangeResult,
  paste: { range: TextRange; appBundleId: string; text: string },
  now: number,
): CorrectionTracker | null {
  const { range, appBundleId } = paste
  if (!read.success || read.text === undefined || read.windowStart === undefined) return null
  const start = range.location - read.windowStart
  const end = start + range.length
  if (start < 0 || end > read.text.length) return null
  const block = read.text.slice(start, end)
  if (normalizeForCompare(block) !== normalizeForCompare(paste.text)) return null
  return {
    appBundleId,
    range,
    baseline: block,
    before: read.text.slice(Math.max(0, start - ANCHOR_CHARS), start),
    after: read.text.slice(end, end + ANCHOR_CHARS),
    lastObserved: block,
    lastChangeAt: now,
    startedAt: now,
    unreadableTicks: 0,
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

function locateBlock(tracker: CorrectionTracker, read: TextAroundRangeResult): string | null {
  const { before, after, range, lastObserved } = tracker
  const { text, windowStart = 0, reachedEnd } = read
  if (!read.success || text === undefined) return null

  let start = 0
  if (before) {
    const at = nearestIndexOf(text, before, range.location - windowStart - before.length)
    if (at === -1) return null
    start = at + before.length
  } else if (windowStart !== 0) return null

  if (!after) return reachedEnd ? text.slice(start) : null
  const end = nearestIndexOf(text, after, start + lastObserved.length)
  return end < start ? null : text.slice(start, end)
}

/** Takes note of what the field shows now; "finalize" when there is nothing more to wait for. */
export function observeRead(
  tracker: CorrectionTracker,
  read: TextAroundRangeResult,
  now: number,
): 'continue' | 'finalize' {
  if (now - tracker.startedAt > WATCH_MAX_AGE_MS) return 'finalize'
  const block = locateBlock(tracker, read)
  if (block === null) {
    tracker.unreadableTicks++
    return hasEdit(tracker) || tracker.unreadableTicks >= MAX_UNREADABLE_TICKS ? 'finalize' : 'continue'
  }
  tracker.unreadableTicks = 0
  if (!block.trim()) return 'finalize'
  if (block !== tracker.lastObserved) {
    tracker.lastObserved = block
    tracker.lastChangeAt = now
    return 'continue'
  }
  return hasEdit(tracker) && now - tracker.lastChangeAt >= IDLE_SETTLE_MS ? 'finalize' : 'continue'
}
