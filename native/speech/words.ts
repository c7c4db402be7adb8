import { beginsWord, textOf, type WordPieces } from './writer'

interface Word {
  /** With the signs that are written at it. */
  text: string
  /** Its first piece. */
  from: number
}

export function wordsOf(pieces: WordPieces): Word[] {
  const starts = pieces.flatMap((piece, at) => (at === 0 || beginsWord(piece) ? at : []))
  return starts.map((from, at) => ({ text: textOf(pieces.slice(from, starts[at + 1])), from }))
}

const spoken = ({ text }: { text: string }): string => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')

/** So many words tell a place in a text. */
const TELLING = 3

/**
 * With which word a part of the speech begins, by the words that were heard of that part alone. Null where they aren't
 * there, or more than once.
 */
export function findPart(words: { text: string }[], part: { text: string }[]): number | null {
  const beginning = part.slice(0, TELLING).map(spoken)
  const isHere = (at: number) =>
    beginning.every((word, next) => spoken(words[at + next] ?? { text: '' }) === word)
  const places = words.flatMap((_, at) => (isHere(at) ? at : []))
  return beginning.length === TELLING && places.length === 1 ? places[0]! : null
}

export const endsSentence = (text: string): boolean => /[.?!]['"”’)]*$/.test(text)

/** The rest of a text begins as its first word was written in the whole: small, where that was within a sentence. */
export function asWrittenBefore(rest: string, firstWord = ''): string {
  const [heard = ''] = rest.split(' ')
  return firstWord && spoken({ text: heard }) === spoken({ text: firstWord })
    ? firstWord.charAt(0) + rest.slice(1)
    : rest
}
