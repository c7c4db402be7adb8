import type { FnKey } from '../system'

/** What laptops send for Fn, where they send anything at all. */
const LAPTOP_FN = 151
/** Full keyboards have it, no program misses it, and held down it changes no other key. */
const PAUSE = 127

const labels: Record<number, string> = {
  78: 'Scroll Lock',
  105: 'Right Ctrl',
  108: 'Right Alt',
  118: 'Insert',
  [PAUSE]: 'Pause',
  134: 'Right Super',
  135: 'Menu',
  [LAPTOP_FN]: 'Fn',
}

/** Fn never reaches the window system, so another key stands for it: by WEMBRIX_FN_KEYCODE the one with that key code. */
export function readFnKey(env: NodeJS.ProcessEnv): FnKey {
  const chosen = Number(env.WEMBRIX_FN_KEYCODE)
  const code = Number.isInteger(chosen) && chosen >= 8 && chosen <= 255 ? chosen : PAUSE
  return { codes: [...new Set([code, LAPTOP_FN])], label: labels[code] ?? `Key ${code}` }
}
