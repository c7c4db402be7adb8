import Atspi from 'gi://Atspi?version=2.0'
import Gdk from 'gi://Gdk?version=3.0'
import { clearUpAfter } from '../../../gjs/program/memory'

/** Modifiers, function keys, Pause and keys with a picture on them: one of them is held to dictate. */
function leavesCaret(symbol: number): boolean {
  return (symbol >= 0xffbe && symbol <= 0xffee) || symbol >> 16 === 0x1008 || symbol === Gdk.KEY_Pause
}

/** The answer changes whenever the user may have moved the caret, by a key or the mouse. */
export function watchActivity(): () => string {
  let keys = 0
  const device = Atspi.Device.new()
  device.add_key_watcher((_: unknown, pressed: boolean, _code: number, symbol: number) => {
    clearUpAfter(1000)
    if (pressed && !leavesCaret(symbol)) keys++
  })
  const pointer = Gdk.Display.get_default().get_default_seat().get_pointer()
  return () => {
    const [, x, y] = pointer.get_position()
    // A device that nothing refers to is thrown away, and stops watching.
    return device && `${keys} ${x} ${y}`
  }
}
