// Which keys may drive dictation, how a stored value is cleaned up, and how it is shown.

export interface UserHotkeys {
  primaryHotKey: string
  pushToTalkHotKey: string
}

export const DEFAULT_HOTKEYS: UserHotkeys = { primaryHotKey: 'Double+Fn', pushToTalkHotKey: 'Fn' }

const SINGLE_TAP_PREFIX = 'Single+'
const DOUBLE_TAP_PREFIX = 'Double+'

const SIDE_MODIFIER_LABELS = {
  LeftShift: 'Left ⇧',
  RightShift: 'Right ⇧',
  LeftControl: 'Left ⌃',
  RightControl: 'Right ⌃',
  LeftOption: 'Left ⌥',
  RightOption: 'Right ⌥',
  LeftCommand: 'Left ⌘',
  RightCommand: 'Right ⌘',
} as const

const FUNCTION_KEYS = {
  F13: 'F13',
  F14: 'F14',
  F15: 'F15',
  F16: 'F16',
  F17: 'F17',
  F18: 'F18',
  F19: 'F19',
} as const

/** One physical key each, which the floating widget can watch on its own. */
export const TAP_TOKEN_LABELS = { ...SIDE_MODIFIER_LABELS, Fn: 'Fn', ...FUNCTION_KEYS } as const

export type TapToken = keyof typeof TAP_TOKEN_LABELS

const TAP_TOKEN_SHORT_LABELS: Record<TapToken, string> = {
  LeftShift: 'L⇧',
  RightShift: 'R⇧',
  LeftControl: 'L⌃',
  RightControl: 'R⌃',
  LeftOption: 'L⌥',
  RightOption: 'R⌥',
  LeftCommand: 'L⌘',
  RightCommand: 'R⌘',
  Fn: 'Fn',
  ...FUNCTION_KEYS,
}

// Keyboards rarely have a right Control key, but values stored earlier must keep working.
const PUSH_TO_TALK_ORDER: TapToken[] = [
  'Fn',
  'LeftCommand',
  'RightCommand',
  'LeftOption',
  'RightOption',
  'LeftShift',
  'RightShift',
  'LeftControl',
  'RightControl',
  'F13',
  'F14',
  'F15',
  'F16',
  'F17',
  'F18',
  'F19',
]

export const PUSH_TO_TALK_HOTKEY_OPTIONS = PUSH_TO_TALK_ORDER.map((value) => ({
  value,
  label: value === 'Fn' ? 'Fn (Globe)' : TAP_TOKEN_LABELS[value],
}))

const MODIFIER_ACCELERATOR_TOKENS = [
  'command',
  'cmd',
  'meta',
  'commandorcontrol',
  'control',
  'ctrl',
  'alt',
  'option',
  'shift',
] as const

const CANONICAL_MODIFIERS: Record<string, string> = {
  cmd: 'command',
  meta: 'command',
  commandorcontrol: 'command',
  ctrl: 'control',
  option: 'alt',
}

function toTapToken(text: string): TapToken | null {
  const token = text.trim()
  return Object.hasOwn(TAP_TOKEN_LABELS, token) ? (token as TapToken) : null
}

export const isTapToken = (text: string): boolean => toTapToken(text) !== null
export const isPushToTalkHotkey = isTapToken

export function getTapTokenName(text: string): string {
  const token = toTapToken(text)
  return token ? token.replace(/^(Left|Right)/, '$1 ') : text.trim()
}

/** What other keyboards call the keys that are written as on an Apple keyboard. */
const PRINTED_NAMES: Record<string, string> = { '⇧': 'Shift', '⌃': 'Ctrl', '⌥': 'Alt', '⌘': 'Super' }

/**
 * The label of a key, or of a shortcut that begins with it, in the words of a keyboard that isn't Apple's. `fn` is the
 * key that stands for Fn there: nobody could guess which.
 */
export const printedLabel = (label: string, fn: string | null | undefined): string =>
  label
    .replace(/^Fn\b/, fn && fn !== 'Fn' ? `Fn (${fn})` : 'Fn')
    .replace(/^([LR])(?=[⇧⌃⌥⌘])/, (side) => (side === 'L' ? 'Left ' : 'Right '))
    .replace(/[⇧⌃⌥⌘]/g, (glyph) => PRINTED_NAMES[glyph]!)

export function getTapTokenShortLabel(text: string): string {
  const token = toTapToken(text)
  return token ? TAP_TOKEN_SHORT_LABELS[token] : 'Fn'
}
export const getPushToTalkHotkeyShortLabel = getTapTokenShortLabel

function tokenAfter(prefix: string, hotkey: string): TapToken | null {
  const text = hotkey.trim()
  return text.startsWith(prefix) ? toTapToken(text.slice(prefix.length)) : null
}

function getPrimarySingleTapHotkeyLabel(hotkey: string): string | null {
  const token = tokenAfter(SINGLE_TAP_PREFIX, hotkey)
  return token && TAP_TOKEN_LABELS[token]
}

function getPrimaryDoubleTapHotkeyLabel(hotkey: string): string | null {
  const text = hotkey.trim()
  if (text === 'DoubleShift') return 'Shift ×2'
  if (text === 'DoubleCommand') return 'Cmd ×2'
  const token = tokenAfter(DOUBLE_TAP_PREFIX, text)
  return token && `${TAP_TOKEN_LABELS[token]} ×2`
}

const isPrimarySingleTapHotkey = (hotkey: string): boolean => getPrimarySingleTapHotkeyLabel(hotkey) !== null
const isPrimaryDoubleTapHotkey = (hotkey: string): boolean => getPrimaryDoubleTapHotkeyLabel(hotkey) !== null

/** Two or more different modifiers held together, with no other key. */
export function isModifierChordHotkey(text: string): boolean {
  const words = text
    .split('+')
    .map((word) => word.trim().toLowerCase())
    .filter(Boolean)
  if (!words.every((word) => (MODIFIER_ACCELERATOR_TOKENS as readonly string[]).includes(word))) return false
  return new Set(words.map((word) => CANONICAL_MODIFIERS[word] ?? word)).size >= 2
}

/** Hotkeys that the widget detects itself; every other one is registered as a global shortcut. */
export const isPrimaryNativeHotkey = (hotkey: string): boolean =>
  isPrimarySingleTapHotkey(hotkey) || isPrimaryDoubleTapHotkey(hotkey) || isModifierChordHotkey(hotkey)

export function normalizePrimaryHotkey(text: string): string {
  const hotkey = text.trim()
  const former = hotkey === 'DoubleFn' || hotkey === 'DoubleControl'
  return hotkey === '' || former ? DEFAULT_HOTKEYS.primaryHotKey : hotkey
}

export function normalizePushToTalkHotkey(text: string): string {
  return toTapToken(text) ?? 'Fn'
}

function mapAcceleratorToken(word: string, isMac: boolean): string {
  const text = word.trim()
  switch (text.toLowerCase()) {
    case '':
      return ''
    case 'alt':
    case 'option':
      return isMac ? '⌥' : 'Alt'
    case 'commandorcontrol':
    case 'command':
    case 'cmd':
    case 'meta':
      return isMac ? '⌘' : 'Ctrl'
    case 'ctrl':
    case 'control':
      return isMac ? '⌃' : 'Ctrl'
    case 'shift':
      return isMac ? '⇧' : 'Shift'
    default:
      return text.charAt(0).toUpperCase() + text.slice(1)
  }
}

export function formatHotkey(hotkey: string, isMac: boolean, style: 'spaced' | 'compact' = 'spaced'): string {
  const tap = getPrimarySingleTapHotkeyLabel(hotkey) ?? getPrimaryDoubleTapHotkeyLabel(hotkey)
  if (tap) return tap
  return hotkey
    .split('+')
    .map((word) => mapAcceleratorToken(word, isMac))
    .filter(Boolean)
    .join(style === 'spaced' ? ' + ' : '+')
}

/** The key whose tap or double tap toggles a take; chords and accelerators have none. */
export function getToggleTapToken(hotkey: string): TapToken | null {
  const text = hotkey.trim()
  if (text === 'DoubleShift') return 'LeftShift'
  if (text === 'DoubleCommand') return 'LeftCommand'
  return tokenAfter(SINGLE_TAP_PREFIX, text) ?? tokenAfter(DOUBLE_TAP_PREFIX, text)
}

export const getToggleMode = (hotkey: string): 'single' | 'double' =>
  isPrimarySingleTapHotkey(hotkey) ? 'single' : 'double'

export const buildToggleHotkey = (mode: 'single' | 'double', token: string): string =>
  (mode === 'single' ? SINGLE_TAP_PREFIX : DOUBLE_TAP_PREFIX) + token

export const retargetToggleHotkey = (hotkey: string, token: string): string =>
  buildToggleHotkey(getToggleMode(hotkey), token)

/** Whether one key both talks while held and toggles when tapped. */
export function isUnifiedTrigger(hotkeys: UserHotkeys): boolean {
  return getToggleTapToken(hotkeys.primaryHotKey) === hotkeys.pushToTalkHotKey.trim()
}
