// The corner of the keyboard that onboarding draws, and which of its keys a shortcut means.

import { formatHotkey } from '../../../../shared/hotkeys/vocabulary'
import { isAppleKeyboard, printedKey } from '../../../dictation/recording-shortcut'

export interface Key {
  id: string
  label: string
  /** The key's share of the width of its row. */
  weight: number
  isLetter?: boolean
}

export const KEY_ROWS: Key[][] = [
  [
    { id: 'shift', label: 'shift', weight: 2.36 },
    { id: 'z', label: 'Z', weight: 1, isLetter: true },
    { id: 'x', label: 'X', weight: 1, isLetter: true },
  ],
  [
    { id: 'fn', label: 'fn', weight: 1 },
    { id: 'ctrl', label: 'Ctrl', weight: 1 },
    { id: 'option', label: 'option', weight: 1 },
    { id: 'command', label: 'command', weight: 1.27 },
  ],
]

const IDS: Record<string, string> = {
  doubleshift: 'shift',
  doublecommand: 'command',
  doublecontrol: 'ctrl',
  alt: 'option',
  control: 'ctrl',
  cmd: 'command',
  meta: 'command',
}

/** The ids of the keys that a shortcut means. A word in it that is no key of the drawing marks none. */
export function parseHotkeyToKeyIds(hotkey: string): Set<string> {
  const words = hotkey.toLowerCase().split('+')
  return new Set(words.map((word) => word.trim()).map((word) => IDS[word] ?? word))
}

export const displayHotkey = (hotkey: string): string => formatHotkey(hotkey, isAppleKeyboard())

/** What other keyboards have printed on the keys that bear a word of Apple's. */
const OTHER_LABELS: Record<string, string> = { option: 'Alt', command: 'Super' }

export const printedLabel = ({ id, label }: Key): string => (!isAppleKeyboard() && OTHER_LABELS[id]) || label

/**
 * Names the keys of a shortcut in the order of the drawing, or as the settings show it when none of its keys is drawn.
 */
export function describeHotkey(hotkey: string): string {
  const ids = parseHotkeyToKeyIds(hotkey)
  const marked = KEY_ROWS.flat().filter(({ id }) => ids.has(id))
  return marked.map(printedLabel).join(' + ') || displayHotkey(hotkey).toLowerCase()
}

/** Names a shortcut by the keys that somebody can press here, where another key may stand for Fn. */
export const printedHotkey = (hotkey: string): string =>
  displayHotkey(hotkey).replace(/^Fn\b/, printedKey('Fn'))
