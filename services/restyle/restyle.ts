import { clean, sentences } from './tidy'
import type { Traits } from './traits'
import { casual, formal, padding, replaceWords } from './words'

export interface Speaker {
  name?: string
  designation?: string
  company?: string
}

const BULLET = /^(?:[-*•]|\d+[.)])\s+/
const GREETING = /^(?:hi|hello|hey|dear|good (?:morning|afternoon|evening))\b[ ,]*/i
/** Words that follow a greeting without being a name. */
const NO_NAME =
  /^(?:i|i'm|we|this|that|the|it|its|it's|just|quick|can|could|would|please|how|what|so|my|our|a|an|is|are|do|thank|thanks|hope)$/i
const SIGN_OFF =
  /^(?:(?:many )?thanks(?: a lot)?|thank you(?: very much)?|(?:best|kind|warm) regards|regards|cheers|best wishes)[.!,]*$/i

export const isGreeted = (letter: string): boolean => GREETING.test(letter)

/** Writes a spoken or selected text in a style. */
export function restyle(text: string, traits: Traits, speaker: Speaker = {}): string {
  const cleaned = clean(text)
  if (cleaned === '') return ''
  const lines = cleaned.split('\n').map((line) => reword(line, traits))
  const written =
    traits.layout === 'mail'
      ? mail(lines, traits, speaker)
      : traits.layout === 'list'
        ? list(lines)
        : plain(lines)
  return letters(ending(written, traits), traits)
}

function reword(line: string, traits: Traits): string {
  const worded =
    traits.wording === 'formal'
      ? replaceWords(line, formal)
      : traits.wording === 'casual'
        ? replaceWords(line, casual)
        : line
  const direct = traits.direct ? replaceWords(worded, padding) : worded
  return direct.trim()
}

function plain(lines: string[]): string {
  return lines
    .map((line) => {
      const bullet = BULLET.exec(line)?.[0] ?? ''
      return bullet + sentences(line.slice(bullet.length)).join(' ')
    })
    .join('\n')
}

/** One thing a line: from the lines there are, else the sentences, else what a single sentence counts up. */
export function items(lines: string[]): string[] {
  const all = lines.flatMap((line) => sentences(line.replace(BULLET, '')))
  const parts =
    all.length > 1 ? all : (all[0] ?? '').split(/,?\s+(?:and )?then\s+|,\s+(?:and\s+)?|;\s+|\s+and\s+/i)
  return parts
    .map((part) => part.replace(/^(?:first|second|third|fourth|then|next|finally|also|and)(?:ly)?,?\s+/i, ''))
    .map((part) => part.replace(/\.$/, '').trim())
    .filter((part) => part !== '')
    .map((part) => part[0]!.toUpperCase() + part.slice(1))
}

const list = (lines: string[]): string =>
  items(lines)
    .map((item) => `- ${item}`)
    .join('\n')

function mail(lines: string[], traits: Traits, speaker: Speaker): string {
  const [first = '', ...rest] = lines
  const { greeting, body } = splitGreeting(first, traits)
  const paragraphs = [body, ...rest].map((line) => sentences(line)).filter((line) => line.length > 0)
  const last = paragraphs.at(-1)
  const said = last && SIGN_OFF.test(last.at(-1) ?? '') ? last.pop() : undefined
  const usual = traits.wording === 'casual' ? 'Cheers' : 'Best regards'
  const signOff = said ? said.replace(/[.!,]+$/, '') : usual
  const signature = [speaker.name, speaker.designation, speaker.company].filter(Boolean)
  const text = paragraphs
    .filter((line) => line.length > 0)
    .map((line) => line.join(' '))
    .join('\n\n')
  return [greeting, text, [`${signOff},`, ...signature].join('\n')].filter(Boolean).join('\n\n')
}

function splitGreeting(line: string, traits: Traits): { greeting: string; body: string } {
  const said = GREETING.exec(line)?.[0]
  const usual = traits.wording === 'casual' ? 'Hi' : 'Hello'
  if (!said) return { greeting: `${usual},`, body: line }
  const word = said.replace(/[ ,]+$/, '')
  const opening = word[0]!.toUpperCase() + word.slice(1).toLowerCase()
  const after = line.slice(said.length)
  const name = /^[\p{L}'-]+/u.exec(after)?.[0]
  if (!name || NO_NAME.test(name)) return { greeting: `${opening},`, body: after }
  const body = after.slice(name.length).replace(/^[\s,.!]+/, '')
  return { greeting: `${opening} ${name[0]!.toUpperCase()}${name.slice(1)},`, body }
}

function ending(text: string, traits: Traits): string {
  if (traits.layout !== 'text') return text
  if (traits.warm) return text.replace(/\.$/, '!')
  return traits.openEnd ? text.replace(/\.$/, '') : text
}

function letters(text: string, traits: Traits): string {
  if (traits.letters === 'upper') return text.toUpperCase()
  return traits.letters === 'lower' ? text.toLowerCase() : text
}
