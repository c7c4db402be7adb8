// Physical keys, by the codes that X gives them. Symbols won't do: both Shift keys can carry the same one, and
// usual layouts have none for F13 to F19.

import type { TapToken } from '../../../shared/hotkeys/vocabulary'

/** What laptops send for Fn, where they send anything at all. */
export const LAPTOP_FN_KEYCODE = 151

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

/**
 * X never sees the real Fn key, so another one stands for it. Pause: ordinary keyboards have it and programs
 * make nothing of it, whereas the Menu key opens a menu in the program that the words are for.
 */
export const DEFAULT_FN_KEYCODE = 127

export function createTokenOf(fnKeycode: number): (code: number) => TapToken | null {
  return (code) => (code === fnKeycode ? 'Fn' : (TOKENS[code] ?? null))
}

export const isModifier = (token: TapToken): boolean => /^(Left|Right)/.test(token)
