/*
 * Turns a spoken or selected text into a written one according to a set of traits. The text is
 * cleaned first, then reworded line by line, then laid out as a mail, a list or plain lines; the
 * ending and the size of the letters come last, so that they apply to the finished layout. Nothing
 * is kept between calls. The splitting into items also serves the commands on a selection.
 */
import { asName, clean, sentences } from './tidy'
import type { Traits } from './traits'
import { casual, formal, padding, replaceWords } from './words'

export interface Speaker {
  name?: string
  designation?: string
  company?: string
}

/**
 * The blank after the mark is required, so "3. Milk" has a bullet and "3.5 km" has none.
 */
const BULLET = /^(?:[-*•]|\d+[.)])\s+/
const GREETING = /^(?:hi|hello|hey|dear|good (?:morning|afternoon|evening))\b/i
/** A name follows at once, or between two marks: "Hello, Sam. I am late." */
const ADDRESSED =
  /^ ((?:(?:mrs?|ms|dr|prof)\b\.? )?[\p{L}'-]+(?: and [\p{L}'-]+(?=,))?)|^, ([\p{L}'-]+)(?=[,.!])/iu
/** Words that follow a greeting without being a name. */
const NO_NAME =
  /^(?:i|i'm|we|this|that|the|it|its|it's|just|quick|can|could|would|please|how|what|so|my|our|a|an|is|are|do|thank|thanks|hope)$/i
/** A full stop, but not the last of three. */
const END_STOP = /(?<!\.)\.$/
/**
 * Must fit the whole sentence. The first group is the closing words, the second whoever signs:
 * "Many thanks, Ada" gives "Many thanks" and "Ada".
 */
const SIGN_OFF =
  /^((?:many )?thanks(?: a lot)?|thank you(?: very much)?|(?:best|kind|warm) regards|regards|cheers|best wishes)(?:,? ([\p{L}' -]+))?[.!,]*$/iu

export const isGreeted = (letter: string): boolean => GREETING.test(letter)

/** Writes a spoken or selected text in a style. */
export function restyle(text: string, traits: Traits, speaker: Speaker = {}): string {
  const cleaned = clean(text)
  // Without this, a text of nothing but fillers would still become a mail with greeting and
  // signature.
  if (cleaned === '') return ''
  const lines = cleaned.split('\n').map((line) => reword(line, traits))
  const written =
    traits.layout === 'mail'
      ? mail(lines, traits, speaker)
      : traits.layout === 'list'
        ? list(lines)
        : plain(lines)
  // Letters are changed last, so upper case also reaches the greeting and the signature.
  return letters(ending(written, traits), traits)
}

function reword(line: string, traits: Traits): string {
  const worded =
    traits.wording === 'formal'
      ? replaceWords(line, formal)
      : traits.wording === 'casual'
        ? replaceWords(line, casual)
        : line
  // Padding is looked for in the reworded line, so its phrases must fit the text as it reads after
  // the change of wording.
  const direct = traits.direct ? replaceWords(worded, padding) : worded
  return direct.trim()
}

function plain(lines: string[]): string {
  return lines
    .map((line) => {
      // The bullet is set aside while the sentences are put in order, and then returned unchanged.
      const bullet = BULLET.exec(line)?.[0] ?? ''
      return bullet + sentences(line.slice(bullet.length)).join(' ')
    })
    .join('\n')
}

const STEPS = /,?\s+(?:and )?then\s+|;\s+|\s+and\s+/i
/**
 * Commas part the items only in a real enumeration; elsewhere they belong to the sentence.
 */
const THINGS = new RegExp(`${STEPS.source}|,\\s+(?:and\\s+)?`, 'i')
/** "Milk, bread and eggs" and "milk, bread, eggs" count up something, but not "Yes, please". */
const COUNTS = /, .* and |^(?:[^\s,]+(?: [^\s,]+)?, ){2}/i

/** One thing a line: from the lines there are, else the sentences, else what a single sentence counts up. */
export function items(lines: string[]): string[] {
  // Old bullets go, since the callers put their own mark or number before each item.
  const all = lines.flatMap((line) => sentences(line.replace(BULLET, '')))
  const [only = ''] = all
  // "Call the client and then book the room" has no comma and splits at " and then ". "Yes,
  // please" fits neither pattern and stays one item. No sentences at all give an empty string,
  // which is filtered out below.
  const parts = all.length > 1 ? all : only.split(COUNTS.test(only) ? THINGS : STEPS)
  return parts
    .map((part) => part.replace(/^(?:first|second|third|fourth|then|next|finally|also|and)(?:ly)?,?\s+/i, ''))
    .map((part) => part.replace(END_STOP, '').trim())
    .filter((part) => part !== '')
    .map((part) => part[0]!.toUpperCase() + part.slice(1))
}

const list = (lines: string[]): string =>
  items(lines)
    .map((item) => `- ${item}`)
    .join('\n')

/**
 * Takes the greeting from the first line and the closing words from the last sentence, and
 * supplies its own where they are missing. Each remaining line becomes a paragraph.
 */
function mail(lines: string[], traits: Traits, speaker: Speaker): string {
  const [first = '', ...rest] = lines
  const { greeting, body } = splitGreeting(first, traits)
  const paragraphs = [body, ...rest].map((line) => sentences(line)).filter((line) => line.length > 0)
  const said = saidSignOff(paragraphs.at(-1)?.at(-1), speaker)
  // The closing words are written again above the signature, so they leave the text here. That can
  // empty the last paragraph, which is why paragraphs are filtered once more below.
  if (said) paragraphs.at(-1)!.pop()
  const signOff = said ?? (traits.wording === 'casual' ? 'Cheers' : 'Best regards')
  const signature = [speaker.name, speaker.designation, speaker.company].filter(Boolean)
  const text = paragraphs
    .filter((line) => line.length > 0)
    .map((line) => line.join(' '))
    .join('\n\n')
  // With nothing between greeting and closing, the empty text is left out, and no extra blank
  // lines remain.
  return [greeting, text, [`${signOff},`, ...signature].join('\n')].filter(Boolean).join('\n\n')
}

/** "Thanks, Sam" is one only where Sam speaks. */
function saidSignOff(sentence = '', { name = '' }: Speaker): string | undefined {
  // No signer is an empty string, with which every name starts, so a bare "Thanks" counts. For Ada
  // Moss, "Ada" fits and "Sam" does not.
  const [, words, signer = ''] = SIGN_OFF.exec(sentence) ?? []
  return name.toLowerCase().startsWith(signer.toLowerCase()) ? words : undefined
}

function splitGreeting(line: string, traits: Traits): { greeting: string; body: string } {
  const said = GREETING.exec(line)?.[0]
  if (!said) return { greeting: traits.wording === 'casual' ? 'Hi,' : 'Hello,', body: line }
  const opening = said[0]!.toUpperCase() + said.slice(1).toLowerCase()
  const after = line.slice(said.length)
  const [addressed = '', directly, apart] = ADDRESSED.exec(after) ?? []
  const name = directly ?? apart ?? ''
  // In "hi we are done" the word after the greeting looks like a name. It is on the list, so it
  // stays in the body and the greeting goes without a name.
  const isName = name !== '' && !NO_NAME.test(name)
  return {
    greeting: isName ? `${opening} ${asName(name)},` : `${opening},`,
    body: after.slice(isName ? addressed.length : 0).replace(/^[\s,.!]+/, ''),
  }
}

/**
 * Lists and mails keep their ends. In plain text only the very last full stop changes, and a warm
 * style wins over an open end.
 */
function ending(text: string, traits: Traits): string {
  if (traits.layout !== 'text') return text
  if (traits.warm) return text.replace(END_STOP, '!')
  return traits.openEnd ? text.replace(END_STOP, '') : text
}

function letters(text: string, traits: Traits): string {
  if (traits.letters === 'upper') return text.toUpperCase()
  return traits.letters === 'lower' ? text.toLowerCase() : text
}
