import { useSyncExternalStore } from 'react'

function subscribe(onChange: () => void): () => void {
  window.addEventListener('focus', onChange)
  return () => window.removeEventListener('focus', onChange)
}

/**
 * Gives the minutes between this place and UTC. Whatever uses it is drawn anew when somebody comes back to the window
 * in another time zone.
 */
export const useTimeZone = (): number => useSyncExternalStore(subscribe, () => new Date().getTimezoneOffset())
