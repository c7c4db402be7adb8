import Gdk from 'gi://Gdk?version=3.0'
import { LAPTOP_FN_KEYCODE } from './codes'

/** "Fn (Pause)", where another key stands for Fn: nobody could guess which. */
export function createNameKey(fnKeycode: number): (label: string) => string {
  const [found, , symbols] = Gdk.Keymap.get_default().get_entries_for_keycode(fnKeycode)
  const name = found && symbols[0] ? Gdk.keyval_name(symbols[0]).replaceAll('_', ' ') : null
  return (label) => (label === 'Fn' && name && fnKeycode !== LAPTOP_FN_KEYCODE ? `Fn (${name})` : label)
}
