// Which keys a dictation shortcut can be made of, and how a choice becomes a hotkey.

import { isPushToTalkHotkey, isTapToken } from '../../../shared/hotkeys/vocabulary'

/** The shortcut that is being chosen: the one held while speaking, or the one tapped before and after. */
export type ShortcutTarget = 'hold' | 'toggle'
export type KeySide = 'Left' | 'Right'

const BOTH: KeySide[] = ['Left', 'Right']

/** The keys to choose from, with the sides on which a keyboard has them. Many lack the right-hand Control key. */
export const KEYS = [
  { id: 'Fn', glyph: 'Fn', caption: 'fn', sides: [] },
  { id: 'Command', glyph: '⌘', caption: 'Command', sides: BOTH },
  { id: 'Option', glyph: '⌥', caption: 'Option', sides: BOTH },
  { id: 'Control', glyph: '⌃', caption: 'Control', sides: ['Left'] },
  { id: 'Shift', glyph: '⇧', caption: 'Shift', sides: BOTH },
] as const satisfies { id: string; glyph: string; caption: string; sides: KeySide[] }[]
export type KeyId = (typeof KEYS)[number]['id']

export const sidesOf = (key: KeyId): readonly KeySide[] => KEYS.find(({ id }) => id === key)!.sides

export const toToken = (key: KeyId, side: KeySide): string => (key === 'Fn' ? 'Fn' : side + key)

/** Reads a key out of a hotkey's text. One that is not among those to choose from counts as Fn. */
export function fromToken(token: string): { key: KeyId; side: KeySide } {
  const [, side, name] = /^(Left|Right)(.+)$/.exec(token.trim()) ?? []
  const key = KEYS.find(({ id }) => id === name)?.id
  return key ? { key, side: side as KeySide } : { key: 'Fn', side: 'Right' }
}

/**
 * Whether a shortcut can be made of this key. `alsoHeld` says that the key that is tapped will be the one that is
 * held, too.
 */
export function isSupported(target: ShortcutTarget, key: KeyId, side: KeySide, alsoHeld: boolean): boolean {
  if (key === 'Fn') return true
  const token = toToken(key, side)
  const isHeld = target === 'hold' || alsoHeld
  return sidesOf(key).includes(side) && isTapToken(token) && (!isHeld || isPushToTalkHotkey(token))
}

export const resolveSide = (
  target: ShortcutTarget,
  key: KeyId,
  preferred: KeySide,
  alsoHeld: boolean,
): KeySide => [preferred, ...BOTH].find((side) => isSupported(target, key, side, alsoHeld)) ?? preferred
