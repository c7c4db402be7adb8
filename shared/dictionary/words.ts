// The words of a text, and where they stand in it.

import { wordsOfName } from './chinese-names'

export interface Word {
  text: string
  start: number
  end: number
}

/** Scripts that have no blanks between words, so that only a dictionary tells the words apart. */
const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u

/** From the first letter or number to the last. The marks above and below a letter belong to it. */
const stripPunctuation = (piece: string): string =>
  /[\p{L}\p{N}](?:.*[\p{L}\p{N}])?\p{M}*/su.exec(piece)?.[0] ?? ''

let segmenter: Intl.Segmenter | undefined

function* piecesOf(text: string): Generator<Word> {
  for (const { 0: piece, index } of text.matchAll(/\S+/g)) {
    if (!WITHOUT_BLANKS.test(piece)) {
      yield { text: piece, start: index, end: index + piece.length }
      continue
    }
    segmenter ??= new Intl.Segmenter(undefined, { granularity: 'word' })
    const segments = Array.from(segmenter.segment(piece), ({ segment }) => segment)
    for (let at = 0, start = index; at < segments.length; ) {
      const count = wordsOfName(segments, at)
      const text = segments.slice(at, at + count).join('')
      yield { text, start, end: start + text.length }
      at += count
      start += text.length
    }
  }
}

export function wordsOf(text: string): Word[] {
  const words: Word[] = []
  for (const piece of piecesOf(text)) {
    const word = stripPunctuation(piece.text)
    const start = piece.start + piece.text.indexOf(word)
    if (word) words.push({ text: word, start, end: start + word.length })
  }
  return words
}

export const tokenize = (text: string): string[] => wordsOf(text).map((word) => word.text)

/** Several words as somebody would write them. */
export const spelled = (words: string[]): string => words.join(WITHOUT_BLANKS.test(words[0] ?? '') ? '' : ' ')
