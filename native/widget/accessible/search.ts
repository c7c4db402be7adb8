// Looks into other programs' windows through the accessibility tree, never for longer than a given time.

import Atspi from 'gi://Atspi?version=2.0'
import GLib from 'gi://GLib'
import type { Native } from '../native'

const CALL_TIMEOUT_MS = 100

/**
 * The first element of that program, counted from its windows down, for which `pick` has an answer. Null when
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
    const program = children(Atspi.get_desktop(0)).find((app) => app.get_process_id() === pid)
    const queue = program ? children(program) : []
    for (let next = queue.shift(); next && GLib.get_monotonic_time() < end; next = queue.shift()) {
      // The pages of other tabs. Containers can't be judged so: some call themselves hidden with all they show.
      const isPage = next.get_role() === Atspi.Role.DOCUMENT_WEB
      if (isPage && !next.get_state_set().contains(Atspi.StateType.SHOWING)) continue
      const found = pick(next)
      if (found !== null) return found
      queue.push(...children(next))
    }
  } catch {
    // The program went away or doesn't answer.
  }
  return null
}

function children(element: Native): Native[] {
  const found = []
  for (let index = 0; index < element.get_child_count(); index++) {
    const child = element.get_child_at_index(index)
    if (child) found.push(child)
  }
  return found
}
