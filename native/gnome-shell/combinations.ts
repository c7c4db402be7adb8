// Key combinations that are taken from all programs.

import Meta from 'gi://Meta'
import Shell from 'gi://Shell'
import * as Main from 'resource:///org/gnome/shell/ui/main.js'
import type { Native } from '../../gjs/native'

/** Whoever takes a bare letter could read it. */
const ALLOWED = /^(Super\+)?(Ctrl\+)?(Alt\+)?(Shift\+)?(\w+)$/
const isAllowed = (combination: string): boolean =>
  ALLOWED.test(combination) && (/^(Super|Ctrl|Alt)\+/.test(combination) || /\bF\d+$/.test(combination))

/** "Ctrl+Shift+space" is "<Control><Shift>space" to the shell. */
const toAccelerator = (combination: string): string =>
  combination.replace(/(\w+)\+/g, (_, name) => `<${name === 'Ctrl' ? 'Control' : name}>`)

export function createCombinations(onPressed: (combination: string) => void) {
  const { display } = global
  const actions = new Map<string, number>()

  const handler = display.connect('accelerator-activated', (_: Native, action: number) => {
    for (const [combination, own] of actions) if (own === action) onPressed(combination)
  })

  function release(combination: string): void {
    const action = actions.get(combination)
    if (action !== undefined) display.ungrab_accelerator(action)
    actions.delete(combination)
  }

  return {
    /** False when something else has it. */
    grab(combination: string): boolean {
      if (actions.has(combination)) return true
      if (!isAllowed(combination)) return false
      const accelerator = toAccelerator(combination)
      const action: number = display.grab_accelerator(accelerator, Meta.KeyBindingFlags.IGNORE_AUTOREPEAT)
      if (action === Meta.KeyBindingAction.NONE) return false
      Main.wm.allowKeybinding(Meta.external_binding_name_for_action(action), Shell.ActionMode.ALL)
      actions.set(combination, action)
      return true
    },
    release,
    has: (combination: string): boolean => actions.has(combination),
    close(): void {
      for (const combination of [...actions.keys()]) release(combination)
      display.disconnect(handler)
    },
  }
}
