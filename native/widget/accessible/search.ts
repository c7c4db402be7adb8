// Looks into the window in front through the accessibility tree, never for longer than a given time.

import Atspi from 'gi://Atspi?version=2.0'
import GLib from 'gi://GLib'
import { isPageBehind } from '../../../gjs/accessibility/page'
import { childrenOf, windowInFront } from '../../../gjs/accessibility/window'
import type { Native } from '../../../gjs/native'

const CALL_TIMEOUT_MS = 100

/**
 * The first element of that program, counted from its window in front down, for which `pick` has an answer. Null when
 * there is none, when time is up or when the program doesn't reply.
 */
export function searchProgram<T>(
  pid: number,
  budgetMs: number,
  pick: (element: Native) => T | null,
): T | null {
  Atspi.init()
  Atspi.set_timeout(CALL_TIMEOUT_MS, CALL_TIMEOUT_MS)
  const end = GLib.get_monotonic_time() + budgetMs * 1000
  try {
    const window = windowInFront(pid)
    const queue = window ? [window] : []
    for (let next = queue.shift(); next && GLib.get_monotonic_time() < end; next = queue.shift()) {
      if (isPageBehind(next)) continue
      const found = pick(next)
      if (found !== null) return found
      queue.push(...childrenOf(next))
    }
  } catch {
    // The program went away or doesn't answer.
  }
  return null
}
