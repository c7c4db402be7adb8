// The address of the page that a browser shows, as far as it tells assistive programs.

import Atspi from 'gi://Atspi?version=2.0'
import GLib from 'gi://GLib'
import type { Native } from '../native'

/** The whole answer about the window in front may take 600 ms; a browser that hangs must not use it up. */
const BUDGET_MS = 250
const CALL_TIMEOUT_MS = 100
const ADDRESS_ATTRIBUTES = ['DocURL', 'URI']

export function readPageUrl(pid: number): string | null {
  Atspi.init()
  Atspi.set_timeout(CALL_TIMEOUT_MS, CALL_TIMEOUT_MS)
  const end = GLib.get_monotonic_time() + BUDGET_MS * 1000
  try {
    const application = children(Atspi.get_desktop(0)).find((app) => app.get_process_id() === pid)
    const queue = application ? children(application) : []
    // Breadth first: the visible page lies a few levels below the window, its content far below that.
    for (let next = queue.shift(); next && GLib.get_monotonic_time() < end; next = queue.shift()) {
      if (!next.get_state_set().contains(Atspi.StateType.SHOWING)) continue
      if (next.get_role() === Atspi.Role.DOCUMENT_WEB) {
        const url = addressOf(next)
        if (url) return url
      }
      queue.push(...children(next))
    }
  } catch {
    // The browser went away or doesn't answer: no address.
  }
  return null
}

function addressOf(page: Native): string | null {
  for (const name of ADDRESS_ATTRIBUTES) {
    const url = page.get_document_attribute_value(name)
    if (url) return url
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
