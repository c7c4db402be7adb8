import Atspi from 'gi://Atspi?version=2.0'
import Gdk from 'gi://Gdk?version=3.0'
import { grabInShell, releaseInShell, watchShell } from '../../../gjs/gnome/shell'
import type { Native } from '../../../gjs/native'
import { type Accelerator, parseAccelerator } from '../../../shared/hotkeys/accelerator'
import type { Link } from '../../hosted/link'
import type { DesktopEvents } from '../../hosted/protocol'

/** Caps lock and num lock must not make a combination another one. */
const LOCKS = [0, 2, 16, 18]

function keyCode(name: string): number | null {
  const [found, keys] = Gdk.Keymap.get_default().get_entries_for_keyval(Gdk.keyval_from_name(name))
  return found ? keys[0].keycode : null
}

const MODIFIERS: [name: string, mask: number][] = [
  ['Super', 64],
  ['Ctrl', 4],
  ['Alt', 8],
  ['Shift', 1],
]

/** As the shell knows it: "Ctrl+Shift+space". */
const combinationOf = ({ modifiers, key }: Accelerator): string =>
  [...MODIFIERS.flatMap(([name, mask]) => (modifiers & mask ? name : [])), key].join('+')

interface Grab {
  ids: number[]
  /** X11 takes nothing from native programs on Wayland. */
  combination: string
}

/** Key combinations taken from all other programs. */
export function createShortcuts(core: Link<DesktopEvents>) {
  const grabs = new Map<string, Grab>()
  const held = new Set<number>()
  let device: Native = null

  function createDevice() {
    const created = Atspi.DeviceX11.new()
    // The grab itself tells nothing of a key that is let go after Ctrl or Shift.
    created.add_key_watcher((_: unknown, pressed: boolean, keycode: number) => {
      if (!pressed) held.delete(keycode)
    })
    return created
  }

  watchShell({
    onThere() {
      for (const { combination } of grabs.values()) grabInShell(combination)
    },
    onCombination(pressed) {
      for (const [text, { combination }] of grabs) if (combination === pressed) core.tell('shortcut', text)
    },
  })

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
      const combination = combinationOf(wanted)
      grabs.set(text, { ids, combination })
      grabInShell(combination)
      return true
    },
    unregister(text: string): void {
      const grab = grabs.get(text)
      if (!grab) return
      for (const id of grab.ids) device.remove_key_grab(id)
      releaseInShell(grab.combination)
      grabs.delete(text)
    },
  }
}
