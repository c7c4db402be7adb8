// Key presses for the program in front.

import Gdk from 'gi://Gdk?version=3.0'
import type { Shortcut } from '../../../gjs/gnome/protocol'
import { heldKeys, nativeWindow, pressInShell } from '../../../gjs/gnome/shell'
import { pressTogether } from '../../../gjs/x11/keyboard'
import { isModifier } from '../../../shared/hotkeys/codes'
import { pause, steadyNow } from './time'

/** No keyboard has more that the user could switch between. */
const LAYOUTS = [0, 1, 2, 3]
const MODIFIERS = { Ctrl: 'Control_L', Shift: 'Shift_L' }

// Caps Lock and Num Lock may stay on: no program's shortcut cares.
const MIXES_IN =
  Gdk.ModifierType.SHIFT_MASK |
  Gdk.ModifierType.CONTROL_MASK |
  Gdk.ModifierType.MOD1_MASK |
  Gdk.ModifierType.MOD4_MASK |
  Gdk.ModifierType.MOD5_MASK

function keyboardState(): number {
  const pointer = Gdk.Display.get_default().get_default_seat().get_pointer()
  return Gdk.get_default_root_window().get_device_position(pointer)[3]
}

/** X11 doesn't know what is held while a native program is in front. */
const isModifierHeld = (): boolean =>
  nativeWindow() ? heldKeys().some(isModifier) : (keyboardState() & MIXES_IN) !== 0

/** Which of the keyboard layouts is in use that the user switches between. */
const layoutInUse = (): number => (keyboardState() >> 13) & 3

/** How late the desktop may tell of a key that this program has pressed. */
const ECHO_MS = 2000
/** The keys that this program has pressed, and until when the desktop may tell of each. */
const own: { code: number; until: number }[] = []

/** To be asked once for each press that the desktop tells of: whether it was none of the user's. */
export function isOwnPress(code: number): boolean {
  while (own[0] && own[0].until < steadyNow()) own.shift()
  const at = own.findIndex((press) => press.code === code)
  if (at >= 0) own.splice(at, 1)
  return at >= 0
}

/** The user lets go of the talk key before the text is ready, but may be typing. */
const RELEASE_MS = 1500

/** False when the user goes on holding a modifier: it would turn the next key into another one. */
export async function modifiersReleased(): Promise<boolean> {
  for (let waited = 0; isModifierHeld(); waited += 10) {
    if (waited >= RELEASE_MS) return false
    await pause(10)
  }
  return true
}

/**
 * Presses a shortcut now, unless the user holds a modifier: that may be the key they talk with, and anything that is
 * pressed beside it would count as their own shortcut and end the take.
 */
export async function press(shortcut: Shortcut): Promise<boolean> {
  if (isModifierHeld()) return false
  const [key, modifier] = shortcut.split('+').reverse() as [string, keyof typeof MODIFIERS | undefined]
  const front = nativeWindow()
  if (front)
    return pressInShell(
      front.id,
      shortcut,
      LAYOUTS.map((layout) => codeOf(key, layout) ?? 0),
    )
  const codes = [modifier && MODIFIERS[modifier], key].flatMap((name) => (name ? (codeOf(name) ?? []) : []))
  if (codes.length < (modifier ? 2 : 1)) return false
  own.push({ code: codes.at(-1)!, until: steadyNow() + ECHO_MS })
  pressTogether(codes)
  return true
}

function codeOf(name: string, layout = layoutInUse()): number | undefined {
  const keymap = Gdk.Keymap.get_for_display(Gdk.Display.get_default())
  const [, keys] = keymap.get_entries_for_keyval(Gdk.keyval_from_name(name))
  // The same key is Ctrl+Z in one layout and Ctrl+W in another. Where the one in use has no such letter, programs go by
  // the others.
  return (keys?.find(({ group }: { group: number }) => group === layout) ?? keys?.[0])?.keycode
}
