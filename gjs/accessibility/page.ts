// The pages that browsers show, as far as they tell assistive programs.

import Atspi from 'gi://Atspi?version=2.0'
import type { Native } from '../native'

const ADDRESS_ATTRIBUTES = ['DocURL', 'URI']

export const isPage = (element: Native): boolean => element.get_role() === Atspi.Role.DOCUMENT_WEB

/**
 * The page of another tab: Firefox hides it, and Chromium takes it out of the window. Other containers can't be judged
 * so: some call themselves hidden with all they show.
 */
export function isPageBehind(element: Native): boolean {
  if (!isPage(element)) return false
  const isShown = element.get_state_set().contains(Atspi.StateType.SHOWING)
  return !isShown || !element.get_parent()
}

/** Null when the browser tells none. */
export function addressOf(page: Native): string | null {
  const addresses = ADDRESS_ATTRIBUTES.map((name) => page.get_document_attribute_value(name))
  return addresses.find(Boolean) ?? null
}
