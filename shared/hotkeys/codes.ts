// Physical keys, by the codes that X gives them. Symbols won't do: both Shift keys can carry the same one, and
// usual layouts have none for F13 to F19.

import { LAPTOP_FN_KEYCODE } from './fn-key'
import type { TapToken } from './vocabulary'

const TOKENS: Record<number, TapToken> = {
  50: 'LeftShift',
  62: 'RightShift',
  37: 'LeftControl',
  105: 'RightControl',
  64: 'LeftOption',
  108: 'RightOption',
  133: 'LeftCommand',
  134: 'RightCommand',
  [LAPTOP_FN_KEYCODE]: 'Fn',
  191: 'F13',
  192: 'F14',
  193: 'F15',
  194: 'F16',
  195: 'F17',
  196: 'F18',
  197: 'F19',
}

export function createTokenOf(fnKeycode: number): (code: number) => TapToken | null {
  return (code) => (code === fnKeycode ? 'Fn' : (TOKENS[code] ?? null))
}

/** Whether the key changes what others mean, also where it stands for Fn. */
export const isModifier = (code: number): boolean => /^(Left|Right)/.test(TOKENS[code] ?? '')

/** Terminals paste by Shift+Insert, which can't be pressed while it is held. */
const INSERT_KEYCODE = 118
/** Whether no text can be pasted while the key is held. */
export const blocksPaste = (code: number): boolean => isModifier(code) || code === INSERT_KEYCODE
