import Atspi from 'gi://Atspi?version=2.0'
import Gdk from 'gi://Gdk?version=3.0'
import type { Native } from '../../../gjs/native'
import { parseAccelerator } from '../../../shared/hotkeys/accelerator'
import type { Link } from '../../hosted/link'
import type { DesktopEvents } from '../../hosted/protocol'

/** Caps lock and num lock must not make a combination another one. */
const LOCKS = [0, 2, 16, 18]

function keyCode(name: string): number | null {
  const [found, keys] = Gdk.Keymap.get_default().get_entries_for_keyval(Gdk.keyval_from_name(name))
  return found ? keys[0].keycode : null
}

/** Key combinations taken from all other programs. */
export function createShortcuts(core: Link<DesktopEvents>) {
  const grabs = new Map<string, number[]>()
  const held = new Set<number>()
  let device: Native = null

  function createDevice() {
    const created = Atspi.Device.new()
    // The grab itself tells nothing of a key that is let go after Ctrl or Shift.
    created.add_key_watcher((_: unknown, pressed: boolean, keycode: number) => {
      if (!pressed) held.delete(keycode)
    })
    return created
  }

  return {
    register(text: string): boolean {
      const wanted = parseAccelerator(text)
      const keycode = wanted && keyCode(wanted.key)
      if (!wanted || !keycode || grabs.has(text)) return false
      device ??= createDevice()

      const ids = LOCKS.map((locks) => {
        const combination = new Atspi.KeyDefinition()
        combination.keycode = keycode
        combination.modifiers = wanted.modifiers | locks
        return device.add_key_grab(combination, (_: unknown, pressed: boolean) => {
          // A key that is held repeats itself.
          if (pressed && !held.has(keycode)) core.tell('shortcut', text)
          if (pressed) held.add(keycode)
        })
      })
      grabs.set(text, ids)
      return true
    },
    unregister(text: string): void {
      for (const id of grabs.get(text) ?? []) device.remove_key_grab(id)
      grabs.delete(text)
    },
  }
}
