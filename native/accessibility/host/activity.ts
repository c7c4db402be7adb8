import Atspi from 'gi://Atspi?version=2.0'
import Gdk from 'gi://Gdk?version=3.0'
import { clearUpAfter } from '../../../gjs/program/memory'
import { isOwnPress } from './keys'

/** So far (in pixels) a hand moves the mouse when it only lets go of it. */
const TREMBLE = 12

const SHORTCUTS = Gdk.ModifierType.CONTROL_MASK | Gdk.ModifierType.MOD1_MASK | Gdk.ModifierType.MOD4_MASK

interface Moment {
  keys: number
  x: number
  y: number
}

export interface Activity {
  now(): Moment
  /** Whether the user may have moved the caret or marked something else since then, by a key or the mouse. */
  since(moment: Moment): boolean
  /** What the user typed right before; empty when they have done something else since. */
  typed(): string
}

/**
 * True of copying and of modifiers, function keys, Pause and keys with a picture on them: people hold one of these to
 * dictate.
 */
function leavesCaret(symbol: number, modifiers: number): boolean {
  if (symbol === Gdk.KEY_c && (modifiers & Gdk.ModifierType.CONTROL_MASK) !== 0) return true
  return (symbol >= 0xffbe && symbol <= 0xffee) || symbol >> 16 === 0x1008 || symbol === Gdk.KEY_Pause
}

export function watchActivity(): Activity {
  let keys = 0
  let typed = { character: '', moment: { keys: -1, x: 0, y: 0 } }
  const device = Atspi.Device.new()
  device.add_key_watcher((_: unknown, pressed: boolean, code: number, symbol: number, modifiers: number) => {
    clearUpAfter(1000)
    if (!pressed || isOwnPress(code) || leavesCaret(symbol, modifiers)) return
    keys++
    const unicode = Gdk.keyval_to_unicode(symbol)
    // Arrows have none, and the tabulator goes to another field.
    const isTyped = unicode !== 0 && symbol !== Gdk.KEY_Tab && (modifiers & SHORTCUTS) === 0
    const character = isTyped ? String.fromCodePoint(unicode) : ''
    typed = { character, moment: now() }
  })
  const pointer = Gdk.Display.get_default().get_default_seat().get_pointer()

  function now(): Moment {
    const [, x, y] = pointer.get_position()
    // A device that nothing refers to is thrown away, and stops watching.
    return device && { keys, x, y }
  }

  function since(moment: Moment): boolean {
    const { keys, x, y } = now()
    return keys !== moment.keys || Math.hypot(x - moment.x, y - moment.y) > TREMBLE
  }

  return { now, since, typed: () => (since(typed.moment) ? '' : typed.character) }
}
