import Atspi from 'gi://Atspi?version=2.0'
import Gdk from 'gi://Gdk?version=3.0'
import { clearUpAfter } from '../../../gjs/program/memory'
import { askActiveWindow, pidOf } from '../../../gjs/x11/window'
import { afterBackSpace, afterCharacter, afterPut, NOTHING, type Written } from '../written'
import { isOwnPress } from './keys'
import type { Program } from './program'

/** So far (in pixels) a hand moves the mouse when it only lets go of it. */
const TREMBLE = 12

const SHORTCUTS = Gdk.ModifierType.CONTROL_MASK | Gdk.ModifierType.MOD1_MASK | Gdk.ModifierType.MOD4_MASK

/** With Shift it is another symbol. */
const TABULATORS = new Set([Gdk.KEY_Tab, Gdk.KEY_ISO_Left_Tab])

interface Moment {
  /** The window in front, and how many keys were pressed in it so far. */
  window: number
  keys: number
  x: number
  y: number
}

export interface Activity {
  now(): Moment
  /**
   * Whether the user may have moved the caret or marked something else since then, by a key or the mouse. What was
   * pressed in another window doesn't count: people look something up there and come back.
   */
  since(moment: Moment): boolean
  /** What stands before the caret of the window in front, as far as it has been written there since the caret was moved. */
  written(): Written
  /** A text was put before the caret of this program's window. */
  put(program: Program, text: string): void
  /** Whether the user has done nothing since they typed a character. */
  isTyping(): boolean
  /** Whether Pause, which most people hold to talk, was the last key in the window in front. */
  isAfterPause(): boolean
}

/**
 * True of copying, of going to another window, and of modifiers, function keys, Pause and keys with a picture on them:
 * people hold one of these to dictate.
 */
function leavesCaret(symbol: number, modifiers: number): boolean {
  const holds = (modifier: number): boolean => (modifiers & modifier) !== 0
  if (symbol === Gdk.KEY_c && holds(Gdk.ModifierType.CONTROL_MASK)) return true
  if (TABULATORS.has(symbol) && holds(Gdk.ModifierType.MOD1_MASK | Gdk.ModifierType.MOD4_MASK)) return true
  // The right Alt key of most keyboards outside America.
  if (symbol === Gdk.KEY_ISO_Level3_Shift) return true
  return (symbol >= 0xffbe && symbol <= 0xffee) || symbol >> 16 === 0x1008 || symbol === Gdk.KEY_Pause
}

/** Null for a key that moves the caret to where nobody knows what stands before it. */
function afterKey(written: Written, symbol: number, modifiers: number): Written | null {
  if ((modifiers & SHORTCUTS) !== 0) return null
  if (symbol === Gdk.KEY_BackSpace) return afterBackSpace(written)
  // It takes away what stands behind the caret.
  if (symbol === Gdk.KEY_Delete) return written
  const unicode = Gdk.keyval_to_unicode(symbol)
  // Arrows have none, and the tabulator goes to another field.
  const isCharacter = unicode !== 0 && !TABULATORS.has(symbol)
  return isCharacter ? afterCharacter(written, String.fromCodePoint(unicode)) : null
}

export function watchActivity(): Activity {
  const windows = new Map<number, Written & { keys: number; pid: number }>()
  const writtenIn = (window: number) => windows.get(window) ?? { keys: 0, pid: 0, ...NOTHING }
  let typedAt: Moment | null = null
  const afterPause = new Set<number>()
  const device = Atspi.Device.new()
  device.add_key_watcher((_: unknown, pressed: boolean, code: number, symbol: number, modifiers: number) => {
    clearUpAfter(1000)
    if (!pressed || isOwnPress(code)) return
    if (symbol === Gdk.KEY_Pause) afterPause.add(now().window)
    if (leavesCaret(symbol, modifiers)) return
    const { window, keys } = now()
    afterPause.delete(window)
    const written = afterKey(writtenIn(window), symbol, modifiers)
    windows.set(window, { ...writtenIn(window), ...(written ?? NOTHING), keys: keys + 1 })
    typedAt = written && now()
  })
  const pointer = Gdk.Display.get_default().get_default_seat().get_pointer()

  function now(): Moment {
    const [, x, y] = pointer.get_position()
    const [window, pid] = askActiveWindow((front) => [front.get_xid() as number, pidOf(front)]) ?? [0, 0]
    // The number of a closed window goes to the next program that is started.
    const last = writtenIn(window)
    if (last.pid !== pid) windows.set(window, { ...last, pid, ...NOTHING })
    // A device that nothing refers to is thrown away, and stops watching.
    return device && { window, keys: writtenIn(window).keys, x, y }
  }

  function since(moment: Moment): boolean {
    const { window, keys, x, y } = now()
    const isTouched = window !== moment.window || keys !== moment.keys
    return isTouched || Math.hypot(x - moment.x, y - moment.y) > TREMBLE
  }

  return {
    now,
    since,
    written: () => writtenIn(now().window),
    put: ({ window, pid }, text) =>
      void windows.set(window, { ...writtenIn(window), pid, ...afterPut(text) }),
    isTyping: () => typedAt !== null && !since(typedAt),
    isAfterPause: () => afterPause.has(now().window),
  }
}
