// The address of the page that a browser shows, as far as it tells assistive programs.

import Atspi from 'gi://Atspi?version=2.0'
import { searchProgram } from '../accessible/search'
import type { Native } from '../native'

/** The whole answer about the window in front may take 600 ms; a browser that hangs must not use it up. */
const BUDGET_MS = 250
const ADDRESS_ATTRIBUTES = ['DocURL', 'URI']

export function readPageUrl(pid: number): string | null {
  return searchProgram(pid, BUDGET_MS, (element) =>
    element.get_role() === Atspi.Role.DOCUMENT_WEB ? addressOf(element) : null,
  )
}

function addressOf(page: Native): string | null {
  for (const name of ADDRESS_ATTRIBUTES) {
    const url = page.get_document_attribute_value(name)
    if (url) return url
  }
  return null
}
