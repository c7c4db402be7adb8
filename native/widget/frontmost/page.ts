// The page that a browser shows, as far as it tells assistive programs.

import Atspi from 'gi://Atspi?version=2.0'
import { isPageBehind } from '../../../gjs/accessibility/window'
import { searchProgram } from '../accessible/search'
import type { Native } from '../native'

/** The whole answer about the window in front may take 600 ms; a browser that hangs must not use it up. */
const BUDGET_MS = 250
const ADDRESS_ATTRIBUTES = ['DocURL', 'URI']

/** The one in sight; null when the browser tells no address. */
export function findPage(pid: number): Native | null {
  return searchProgram(pid, BUDGET_MS, (element) =>
    element.get_role() === Atspi.Role.DOCUMENT_WEB && addressOf(element) ? element : null,
  )
}

/** Null as soon as another page has taken its place. */
export function addressOf(page: Native): string | null {
  try {
    if (isPageBehind(page)) return null
    const addresses = ADDRESS_ATTRIBUTES.map((name) => page.get_document_attribute_value(name))
    return addresses.find(Boolean) ?? null
  } catch {
    return null
  }
}
