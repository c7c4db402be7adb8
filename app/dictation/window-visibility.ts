import { useSyncExternalStore } from 'react'

function subscribe(onChange: () => void): () => void {
  document.addEventListener('visibilitychange', onChange)
  return () => document.removeEventListener('visibilitychange', onChange)
}

/** False while the window is closed, which its page outlives. */
export const useIsWindowVisible = (): boolean =>
  useSyncExternalStore(subscribe, () => document.visibilityState === 'visible')
