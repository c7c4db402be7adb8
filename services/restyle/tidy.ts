import { fillers, replaceWords, spelling } from './words'

const LONG_RUN_WORDS = 14
/** Where a speaker who never pauses usually begins a new thought. */
const NEW_THOUGHT =
  /(?<!\balso)\s+(?:and\s+)?(?=(?:also|after that|finally|let me know|please|thank you|thanks|by the way|the next|and then|(?:can|could|would|will) you)(?: |$))/gi
const QUESTION =
  /^(?:(?:and|so|but|hey|hi|hello|okay)\s+)?(?:(?:can|could|would|will|do|does|did|is|are|was|were|should|have|has|may|shall)\s+(?:i|you|he|she|it|we|they|the|this|that|there|my|your|our|anyone|somebody)\b|(?:who|what|when|where|why|how|which)(?:'s|\s+(?:is|are|was|were|do|does|did|can|could|would|will|should|much|many|long|about|time|have|has))\b)/i
const REPEATED = /\b(the|a|an|i|we|you|to|of|in|is|it|and|my|for|on|at|but|so)(?:\s+\1\b)+/gi

const GREETED =
  /^((?:hi|hello|hey|dear) )([\p{L}'-]+) (?=(?:i|i'm|we|we're|this|that|the|it|it's|just|can|could|would|please|how|what|here|thanks|thank)\b)/iu
const GROUPS = /^(?:there|all|team|everyone|everybody|world|folks|guys)$/i

export const asName = (greeted: string): string =>
  GROUPS.test(greeted)
    ? greeted
    : greeted.replace(/^\p{L}|(?<= )\p{L}(?=\S*$)/gu, (letter) => letter.toUpperCase())

/** "hi sarah i am late" greets somebody first. */
const greetingComma = (text: string): string =>
  text.replace(GREETED, (_, greeting: string, name: string) => `${greeting}${asName(name)}, `)

/** Takes out what was only said while thinking, and writes what was said about the layout as layout. */
export function clean(spoken: string): string {
  const text = spoken
    .replace(/\r\n?/g, '\n')
    .replace(/[ \t]*\bnew paragraph\b[,.]?[ \t]*/gi, '\n\n')
    .replace(/[ \t]*\bnew line\b[,.]?[ \t]*/gi, '\n')
  const meant = replaceWords(text, fillers).trim().replace(REPEATED, '$1')
  return greetingComma(replaceWords(meant, spelling))
    .replace(/[ \t]+/g, ' ')
    .replace(/ +([,.!?;:])/g, '$1')
    .replace(/ *\n */g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .replace(/^[\s,]+|\s+$/g, '')
}

const capital = (text: string): string =>
  text.replace(/^(["'(]*)([a-z])/, (_, before: string, letter: string) => before + letter.toUpperCase())

function finish(sentence: string): string {
  const text = capital(sentence.trim().replace(/,$/, ''))
  if (text === '' || /[.!?:;…)"']$/.test(text)) return text
  return text + (QUESTION.test(text) ? '?' : '.')
}

/** The full stops of "Dr. Smith", "the U.S. team" and "Wait... what?" end no sentence. */
const END = /(?<=[.!?])(?<!\.\.|(?<!\p{L})(?:mrs?|ms|dr|prof|st|vs|\p{L})\.)\s+/iu

/** The sentences of one line, each with its capital and its mark. */
export function sentences(line: string): string[] {
  return line
    .split(END)
    .flatMap((part) => {
      // Whoever sets marks, be it a recogniser, has told the sentences apart.
      const isMarked = /[.;:!?]/.test(part)
      return !isMarked && part.split(' ').length > LONG_RUN_WORDS ? part.split(NEW_THOUGHT) : [part]
    })
    .map(finish)
    .filter((sentence) => sentence !== '')
}
