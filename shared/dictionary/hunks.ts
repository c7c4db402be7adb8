// Which words of a text changed, and what took their place.

import { similarity } from './similarity'

const MAX_SPAN_TOKENS = 3

/** One change between two lists of words. */
interface DiffHunk {
  removed: string[]
  added: string[]
  /** No unchanged word comes before it. */
  atStart: boolean
  /** No unchanged word comes after it. */
  atEnd: boolean
}

export const joined = (tokens: string[]): string => tokens.join('')

/** The length of the longest list of words that two lists share from each pair of places on. */
function sharedLengths(a: string[], b: string[]): Uint16Array[] {
  const lengths = Array.from({ length: a.length + 1 }, () => new Uint16Array(b.length + 1))
  for (let i = a.length - 1; i >= 0; i--) {
    for (let j = b.length - 1; j >= 0; j--) {
      lengths[i]![j] =
        a[i] === b[j] ? lengths[i + 1]![j + 1]! + 1 : Math.max(lengths[i + 1]![j]!, lengths[i]![j + 1]!)
    }
  }
  return lengths
}

export function diffHunks(a: string[], b: string[]): DiffHunk[] {
  const lengths = sharedLengths(a, b)
  const hunks: DiffHunk[] = []
  let open: DiffHunk | null = null
  let hasUnchanged = false
  let i = 0
  let j = 0

  while (i < a.length || j < b.length) {
    if (i < a.length && j < b.length && a[i] === b[j]) {
      open = null
      hasUnchanged = true
      i++
      j++
      continue
    }
    if (!open) {
      open = { removed: [], added: [], atStart: !hasUnchanged, atEnd: false }
      hunks.push(open)
    }
    const removes = j >= b.length || (i < a.length && lengths[i + 1]![j]! >= lengths[i]![j + 1]!)
    if (removes) open.removed.push(a[i++]!)
    else open.added.push(b[j++]!)
  }
  if (open) open.atEnd = true
  return hunks
}

/** Leaves out what was typed before or after the words that took the place of others. */
export function trimEdgeInsertions(hunk: DiffHunk): DiffHunk {
  const { removed, added, atStart, atEnd } = hunk
  const isAtEdge = atStart || atEnd
  if (!isAtEdge || removed.length === 0 || removed.length > MAX_SPAN_TOKENS) return hunk
  if (added.length <= removed.length) return hunk

  const target = joined(removed)
  let best = { span: added, score: -1 }
  for (let first = 0; first < (atStart ? added.length : 1); first++) {
    const left = added.length - first
    for (let length = 1; length <= Math.min(MAX_SPAN_TOKENS, left); length++) {
      if (!atEnd && length < left) continue
      const span = added.slice(first, first + length)
      const score = similarity(target, joined(span))
      if (score > best.score) best = { span, score }
    }
  }
  return { ...hunk, added: best.span }
}
