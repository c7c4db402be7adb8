// What stands beside the caret in a program that shows nobody its text: what was put or typed there last, and where the
// caret has been moved in it since.

import type { Effect, Press } from '../../gjs/hands/presses'
import { spacesAround } from '../../shared/text/spacing'

/** So much is remembered of it. */
const REMEMBERED = 100

export interface Written {
  /**
   * In front of the caret, empty when nobody knows. What the user has typed may be a password: an "a" stands for each
   * character that a blank belongs behind, and a blank for each other one.
   */
  before: string
  /** Behind it: what the caret was moved back over. */
  after: string
  /** Something was typed since the last text was put there. */
  isTyped: boolean
  /** What stood in front of that text. */
  earlier: string
}

export const NOTHING: Written = { before: '', after: '', isTyped: false, earlier: '' }

const PASTES = /^(Ctrl\+(Shift\+)?v|Shift\+Insert)$/
/** From one word these keys mostly lead behind another. */
const TO_ANOTHER_WORD = /^(Up|Down|Page_(Up|Down)|Ctrl\+(End|Right))$/
const BEFORE_A_WORD = /^Ctrl\+(Home|Left)$/
const SELECTS = /^(Ctrl\+)?Shift\+(Left|Right|Home)$/

/** `typed` was written behind the text while that went in. */
export const afterPut = (text: string, earlier = '', typed = ''): Written => ({
  before: (text + typed).slice(-REMEMBERED),
  after: '',
  isTyped: typed !== '',
  earlier,
})

/** The mouse may have been anywhere, and is mostly sent to correct something: End then leads behind another word. */
export const afterClick = (written: Written): Written =>
  written.before + written.after ? { ...written, after: 'a' } : written

/** The same for a key of which nobody knows more than what it may have done. */
export function afterDeed(written: Written, did: Effect, endsWord: boolean): Written {
  if (did === 'moves') return afterClick(written)
  return did === 'writes'
    ? { ...written, before: (written.before + (endsWord ? ' ' : 'a')).slice(-REMEMBERED), isTyped: true }
    : NOTHING
}

export function afterPress(written: Written, { chord, character }: Press): Written {
  const { before, after, isTyped, earlier } = written
  const moved = (nowBefore: string, nowAfter: string): Written => ({
    before: nowBefore.slice(-REMEMBERED),
    after: nowAfter.slice(0, REMEMBERED),
    isTyped: true,
    earlier,
  })
  const lineStart = before.lastIndexOf('\n') + 1
  const lineEnd = after.search(/\n|$/)
  if (chord === 'BackSpace') return moved(before.slice(0, -1), after)
  if (chord === 'Delete') return moved(before, after.slice(1))
  if (chord === 'Left') return moved(before.slice(0, -1), before.slice(-1) + after)
  if (chord === 'Right') return moved(before + after.slice(0, 1), after.slice(1))
  if (chord === 'Home') return moved(before.slice(0, lineStart), before.slice(lineStart) + after)
  if (chord === 'End') return moved(before + after.slice(0, lineEnd), after.slice(lineEnd))
  if (PASTES.test(chord) || (TO_ANOTHER_WORD.test(chord) && before + after)) return moved('a', '')
  if (BEFORE_A_WORD.test(chord) && before + after) return moved('', 'a')
  // Whoever takes back a text mostly speaks it again.
  if (chord === 'Ctrl+z') return isTyped ? written : afterPut(earlier)
  // What is typed next takes the place of some of it; the end of the line stays what it is.
  if (SELECTS.test(chord)) return moved('', after)
  if (!character) return NOTHING
  const { before: blank } = spacesAround('a', { before: before + character, after: '' })
  const isBreak = /[\r\n]/.test(character)
  return moved(before + (isBreak ? '\n' : blank ? 'a' : ' '), after)
}

/** Nobody who types on rests for so long within a word. */
const PAUSE_MS = 600

/** What somebody is typing, so long after the last key. */
export function typedNow({ before, isTyped }: Written, idleMs: number): 'a word' | 'the next word' | null {
  if (!isTyped || !before || idleMs > PAUSE_MS) return null
  return before.endsWith('a') ? 'a word' : 'the next word'
}

/** Empty when nobody knows. What is typed may be commands in some programs. */
export const textBefore = ({ before, isTyped }: Written, typesCommands: boolean): string =>
  isTyped && typesCommands ? '' : before
