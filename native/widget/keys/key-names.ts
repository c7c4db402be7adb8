import Gdk from 'gi://Gdk?version=3.0'
import { LAPTOP_FN_KEYCODE } from '../../../shared/hotkeys/fn-key'

/** What the keys are called that the core draws as on an Apple keyboard. */
const NAMES: Record<string, string> = { '⇧': 'Shift', '⌃': 'Ctrl', '⌥': 'Alt', '⌘': 'Super' }

/** "Right Ctrl", and "Fn (Pause)" where another key stands for Fn: nobody could guess which. */
export function createNameKey(fnKeycode: number): (label: string) => string {
  const [found, , symbols] = Gdk.Keymap.get_default().get_entries_for_keycode(fnKeycode)
  const name = found && symbols[0] ? Gdk.keyval_name(symbols[0]).replaceAll('_', ' ') : null
  const fn = name && fnKeycode !== LAPTOP_FN_KEYCODE ? `Fn (${name})` : 'Fn'
  return (label) => label.replace(/^Fn\b/, fn).replace(/[⇧⌃⌥⌘]/g, (glyph) => NAMES[glyph] ?? glyph)
}
