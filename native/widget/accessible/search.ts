// Looks into the window in front through the accessibility tree, never for longer than a given time.

import Atspi from 'gi://Atspi?version=2.0'
import GLib from 'gi://GLib'
import { isPageBehind } from '../../../gjs/accessibility/page'
import { childrenOf, windowInFront } from '../../../gjs/accessibility/window'
import type { Native } from '../../../gjs/native'

const CALL_TIMEOUT_MS = 100
const BARS = [Atspi.Role.MENU_BAR, Atspi.Role.TOOL_BAR]

/**
 * What `pick` answers for an element in the program's window in front. Null when it has no answer for any, when time is up
 * or when the program doesn't reply.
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
    const elements = window ? [window] : []
    const bars: Native[] = []
    // The last first, since what people read and write comes after bars and buttons.
    const take = () => elements.pop() ?? bars.pop()
    for (let next = take(); next && GLib.get_monotonic_time() < end; next = take()) {
      if (isPageBehind(next)) continue
      const found = pick(next)
      if (found !== null) return found
      // Most parts of many windows are in their menus and tool bars.
      if (elements.length > 0 && BARS.includes(next.get_role())) bars.push(next)
      else elements.push(...childrenOf(next))
    }
  } catch {
    // The program went away or doesn't answer.
  }
  return null
}
