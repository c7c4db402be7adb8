import { fnKeycodeOf, LAPTOP_FN_KEYCODE, PAUSE_KEYCODE } from '../../shared/hotkeys/fn-key'
import type { FnKey } from '../system'

const labels: Record<number, string> = {
  78: 'Scroll Lock',
  105: 'Right Ctrl',
  108: 'Right Alt',
  118: 'Insert',
  [PAUSE_KEYCODE]: 'Pause',
  134: 'Right Super',
  135: 'Menu',
  [LAPTOP_FN_KEYCODE]: 'Fn',
}

/** The widget listens for this key; here it only gets its name. */
export function readFnKey(env: NodeJS.ProcessEnv): FnKey {
  const code = fnKeycodeOf(env.WEMBRIX_FN_KEYCODE)
  return { label: labels[code] ?? `Key ${code}` }
}
