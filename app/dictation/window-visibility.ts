import { useSyncExternalStore } from 'react'

function subscribe(onChange: () => void): () => void {
  document.addEventListener('visibilitychange', onChange)
  return () => document.removeEventListener('visibilitychange', onChange)
}

/** Whether the window is open. Its page lives on when it is closed. */
export const useIsWindowVisible = (): boolean =>
  useSyncExternalStore(subscribe, () => document.visibilityState === 'visible')
