// The corners of the keyboard that onboarding draws, and which of their keys a shortcut means.

import { formatHotkey } from '../../../../shared/hotkeys/vocabulary'
import { isAppleKeyboard } from '../../../dictation/recording-shortcut'

export interface Key {
  id: string
  label: string
  /** The key's share of the width of its row. */
  weight: number
  isLetter?: boolean
}

const shift: Key = { id: 'shift', label: 'shift', weight: 2.36 }
const ctrl: Key = { id: 'ctrl', label: 'Ctrl', weight: 1 }
const option: Key = { id: 'option', label: 'option', weight: 1 }
const command: Key = { id: 'command', label: 'command', weight: 1.27 }
const letter = (label: string): Key => ({ id: label.toLowerCase(), label, weight: 1, isLetter: true })

const LEFT_CORNER: Key[][] = [
  [shift, letter('Z'), letter('X')],
  [{ id: 'fn', label: 'fn', weight: 1 }, ctrl, option, command],
]
const RIGHT_CORNER: Key[][] = [
  [letter('.'), letter('/'), shift],
  [option, command, ctrl],
]

/** The rows of keys among which that of the shortcut lies. */
export const rowsAround = (hotkey: string): Key[][] => (hotkey.includes('Right') ? RIGHT_CORNER : LEFT_CORNER)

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
  const names = words.map((word) => word.trim().replace(/^(left|right)/, ''))
  return new Set(names.map((name) => IDS[name] ?? name))
}

export const displayHotkey = (hotkey: string): string => formatHotkey(hotkey, isAppleKeyboard())

/** What other keyboards have printed on the keys that bear a word of Apple's. */
const OTHER_LABELS: Record<string, string> = { option: 'Alt', command: 'Super' }

export const printedLabel = ({ id, label }: Key): string => (!isAppleKeyboard() && OTHER_LABELS[id]) || label
