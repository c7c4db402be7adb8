// Finds the words that somebody put right in a text that was dictated: candidates for the dictionary.

import { isCommonWord } from './common-words'
import { diffHunks, joined, trimEdgeInsertions } from './hunks'
import { similarity } from './similarity'
import { spelled, tokenize, wordsOf } from './words'

const MAX_TOKENS = 600
const MAX_CANDIDATES = 3
/** More changed words than this share of the text, or than the few that are always allowed, are a rewrite. */
const REWRITE_RATIO = 0.4
const REWRITE_MIN_TOKENS = 3
const MIN_CORE_CHARS = 2
const SINGLE_WORD_MIN_SIMILARITY = 0.3
const MULTI_WORD_MIN_SIMILARITY = 0.4
const SAME_INITIAL_MIN_SIMILARITY = 0.2
const MAX_LENGTH_RATIO = 2

export interface CorrectionPair {
  /** The words as they were dictated. */
  from: string
  /** The user's own. */
  to: string
}

export const DICTIONARY_CORRECTION_PROMPT = {
  maxPerEdit: 2,
  promptMs: 12_000,
  /** Tells the cards of this kind from others. */
  actionPrefix: 'dictionary-add:',
} as const

/** Pairs that differ only in case have one key. */
export const correctionPairKey = ({ from, to }: CorrectionPair): string =>
  `${from.toLowerCase()}→${to.toLowerCase()}`
export const correctionPairLabel = ({ from, to }: CorrectionPair): string => `${from} → ${to}`

const hasLetter = (text: string): boolean => /\p{L}/u.test(text)
const hasCommonEdgeWord = (words: string[]): boolean => isCommonWord(words[0]!) || isCommonWord(words.at(-1)!)
/** Several words became one, or one became several. */
const isMergeOrSplit = (removed: string[], added: string[]): boolean =>
  (removed.length === 1) !== (added.length === 1)

/** The one word among the removed ones that was meant, where a single one fits better than all of them. */
function trimToBestSubSpan(removed: string[], added: string[]): string[] {
  if (removed.length < 2) return removed
  const target = joined(added)
  let best = { word: '', score: similarity(joined(removed), target) }
  for (const word of removed) {
    const score = similarity(word, target)
    if (score > best.score) best = { word, score }
  }
  return best.word ? [best.word] : removed
}

/** Whether one change looks like a misheard word that was put right, rather than like other words. */
function asCandidate(removed: string[], added: string[]): CorrectionPair | null {
  if (removed.length === 0 || added.length === 0) return null
  const words = trimToBestSubSpan(removed, added)
  const isSingle = words.length === 1 && added.length === 1
  if (!isSingle && words.length !== added.length && !isMergeOrSplit(words, added)) return null
  if (hasCommonEdgeWord(words) || hasCommonEdgeWord(added)) return null

  const [from, to] = [joined(words), joined(added)]
  const [shorter, longer] = [from.length, to.length].sort((a, b) => a - b) as [number, number]
  if (shorter < MIN_CORE_CHARS || longer > shorter * MAX_LENGTH_RATIO) return null
  if (!hasLetter(from) || !hasLetter(to)) return null

  const sameInitial = from[0]!.toLowerCase() === to[0]!.toLowerCase()
  const floor = isSingle ? SINGLE_WORD_MIN_SIMILARITY : MULTI_WORD_MIN_SIMILARITY
  if (similarity(from, to) < (sameInitial ? SAME_INITIAL_MIN_SIMILARITY : floor)) return null
  return { from: spelled(words), to: spelled(added) }
}

/** A capital that only begins a sentence is no part of its word, which the other text may have in the middle of one. */
function withoutSentenceCapitals(text: string, other: string[]): string[] {
  let end = 0
  return wordsOf(text).map((word) => {
    const beginsSentence = end === 0 || /[.!?…:\n]/.test(text.slice(end, word.start))
    end = word.end
    if (!beginsSentence || other.includes(word.text)) return word.text
    const small = word.text[0]!.toLowerCase() + word.text.slice(1)
    return other.includes(small) ? small : word.text
  })
}

/** Hyphens and apostrophes come and go, and no mark is missed where it went. "Node.js" for "Node js" is a spelling. */
const differInMarksOnly = ({ from, to }: CorrectionPair): boolean =>
  from.replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ') === to.replace(/[\p{Pd}'’]/gu, ' ')

/** Whether somebody has only typed on behind the last mark. Without a blank, two words would look like one that changed. */
const goesOn = (pasted: string, edited: string): boolean =>
  /[.!?…,;:]$/.test(pasted) && edited.startsWith(pasted)

/** The corrections of one edit; none when it was something else than the correction of a few words. */
export function detectDictionaryCorrections(pasted: string, edited: string): CorrectionPair[] {
  if (pasted === edited || goesOn(pasted, edited)) return []
  const words = [tokenize(pasted), tokenize(edited)] as const
  const lengths = words.map(({ length }) => length)
  if (Math.min(...lengths) === 0 || Math.max(...lengths) > MAX_TOKENS) return []
  const before = withoutSentenceCapitals(pasted, words[1])
  const after = withoutSentenceCapitals(edited, words[0])

  const interior = diffHunks(before, after)
    .map(trimEdgeInsertions)
    // Words that were only typed before or after the text correct nothing in it.
    .filter(({ removed, atStart, atEnd }) => removed.length > 0 || atStart === atEnd)
  const changed = interior.reduce(
    (sum, { removed, added }) => sum + Math.max(removed.length, added.length),
    0,
  )
  if (changed > Math.max(REWRITE_MIN_TOKENS, Math.ceil(before.length * REWRITE_RATIO))) return []

  const pairs = new Map<string, CorrectionPair>()
  for (const { removed, added } of interior) {
    const pair = asCandidate(removed, added)
    if (pair && !differInMarksOnly(pair) && !pairs.has(correctionPairKey(pair)))
      pairs.set(correctionPairKey(pair), pair)
  }
  return pairs.size > MAX_CANDIDATES ? [] : [...pairs.values()]
}
