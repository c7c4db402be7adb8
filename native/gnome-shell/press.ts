// A key press as people write it down, by what the shell tells of it.

import type { Press } from '../../gjs/hands/presses'

const HELD: [name: string, mask: number][] = [
  ['Super', 64],
  ['Ctrl', 4],
  ['Alt', 8],
  ['Shift', 1],
]

/** Keys that write nothing, by their symbols. Those of the number block follow each other. */
const NAMES: Record<number, string> = {
  65056: 'ISO_Left_Tab',
  65288: 'BackSpace',
  65289: 'Tab',
  65293: 'Return',
  65307: 'Escape',
  65379: 'Insert',
  65421: 'Enter',
  65535: 'Delete',
}
const MOVING = ['Home', 'Left', 'Up', 'Right', 'Down', 'Page_Up', 'Page_Down', 'End']
for (const [at, name] of MOVING.entries()) NAMES[65360 + at] = NAMES[65429 + at] = name
for (let number = 1; number <= 12; number++) NAMES[65469 + number] = `F${number}`

/** Where letters lie on the keyboards of people who write other ones: Ctrl+C is the same key there. */
const ROWS: [first: number, letters: string][] = [
  [24, 'qwertyuiop'],
  [38, 'asdfghjkl'],
  [52, 'zxcvbnm'],
]
const letterAt = (code: number): string =>
  ROWS.map(([first, letters]) => letters[code - first]).find(Boolean) ?? ''

export interface KeyFacts {
  code: number
  symbol: number
  /** What it writes where nothing is held but Shift. */
  character: string
  modifiers: number
}

/** Null for a key that does nothing in programs, or only changes what others mean. */
export function pressOf({ code, symbol, character, modifiers }: KeyFacts): Press | null {
  const held = HELD.flatMap(([name, mask]) => (modifiers & mask ? name : []))
  const isShortcut = held.some((name) => name !== 'Shift')
  const written = /[^\p{Cc}]/u.test(character) ? character : ''
  const key = NAMES[symbol] ?? (isShortcut ? letterOf(written, code) : written)
  return key ? { chord: [...held, key].join('+'), character: isShortcut ? '' : written } : null
}

function letterOf(written: string, code: number): string {
  if (written === ' ') return 'space'
  return /^[!-~]?$/.test(written) ? written.toLowerCase() : letterAt(code)
}
