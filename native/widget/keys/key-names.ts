import Gdk from 'gi://Gdk?version=3.0'
import { LAPTOP_FN_KEYCODE } from '../../../shared/hotkeys/fn-key'
import { printedLabel } from '../../../shared/hotkeys/vocabulary'

/** "Right Ctrl", and "Fn (Pause)" where another key stands for Fn. */
export function createNameKey(fnKeycode: number): (label: string) => string {
  const [found, , symbols] = Gdk.Keymap.get_default().get_entries_for_keycode(fnKeycode)
  const name = found && symbols[0] ? Gdk.keyval_name(symbols[0]).replaceAll('_', ' ') : null
  const fn = fnKeycode === LAPTOP_FN_KEYCODE ? null : name
  return (label) => printedLabel(label, fn)
}
