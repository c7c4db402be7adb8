// The page that a browser has in sight.

import { addressOf, isPage, isPageBehind } from '../../../gjs/accessibility/page'
import type { Native } from '../../../gjs/native'
import { searchProgram } from '../accessible/search'

/** The whole answer about the window in front may take 600 ms; a browser that hangs must not use it up. */
const BUDGET_MS = 250

/** Null when the browser tells no address. */
export function findPage(pid: number): Native | null {
  return searchProgram(pid, BUDGET_MS, (element) => (isPage(element) && addressOf(element) ? element : null))
}

/** Null as soon as another page has taken its place. */
export function addressInSight(page: Native): string | null {
  try {
    return isPageBehind(page) ? null : addressOf(page)
  } catch {
    return null
  }
}
