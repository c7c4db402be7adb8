import { useEffect } from 'react'
import {
  NAVIGATE_EVENT,
  NAVIGATION_TARGETS,
  navigationEventFor,
  OPEN_ACCOUNT_PLAN_EVENT,
} from '../../../../navigation/navigation'

const EVENTS = [NAVIGATE_EVENT, OPEN_ACCOUNT_PLAN_EVENT, ...NAVIGATION_TARGETS.map(navigationEventFor)]

/**
 * While `holds` is true, neither the tray nor the widget can lead to another page: on this one an answer is awaited.
 */
export function useHeldNavigation(holds: boolean): void {
  useEffect(() => {
    if (!holds) return
    const stop = (event: Event) => event.stopImmediatePropagation()
    for (const event of EVENTS) window.addEventListener(event, stop, { capture: true })
    return () => {
      for (const event of EVENTS) window.removeEventListener(event, stop, { capture: true })
    }
  }, [holds])
}
