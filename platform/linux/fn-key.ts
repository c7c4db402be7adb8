import type { FnKey } from '../system'

/** No keyboard has it, and macros can send it. */
const SPARE_KEY = 151
/** Most keyboards have it within reach of a thumb, and held alone it does nothing in any program. */
const RIGHT_CONTROL = 105

const labels: Record<number, string> = {
  [RIGHT_CONTROL]: 'Right Ctrl',
  78: 'Scroll Lock',
  108: 'Right Alt',
  118: 'Insert',
  127: 'Pause',
  134: 'Right Super',
  135: 'Menu',
  [SPARE_KEY]: 'Wake',
}

/** Fn never reaches the window system, so another key stands for it: by WEMBRIX_FN_KEY the one with that key code. */
export function readFnKey(env: NodeJS.ProcessEnv): FnKey {
  const chosen = Number(env.WEMBRIX_FN_KEY)
  const code = Number.isInteger(chosen) && chosen >= 8 && chosen <= 255 ? chosen : RIGHT_CONTROL
  return { codes: [...new Set([code, SPARE_KEY])], label: labels[code] ?? `Key ${code}` }
}
