import { useSyncExternalStore } from 'react'

function subscribe(onChange: () => void): () => void {
  window.addEventListener('focus', onChange)
  return () => window.removeEventListener('focus', onChange)
}

/** Draws a time anew for whoever comes back to the window in another time zone. It gives the minutes to UTC. */
export const useTimeZone = (): number => useSyncExternalStore(subscribe, () => new Date().getTimezoneOffset())
