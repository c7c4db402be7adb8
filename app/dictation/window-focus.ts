import { useSyncExternalStore } from 'react'

const CHANGES = ['focus', 'blur']

function subscribe(onChange: () => void): () => void {
  for (const change of CHANGES) window.addEventListener(change, onChange)
  return () => {
    for (const change of CHANGES) window.removeEventListener(change, onChange)
  }
}

/** False while the user is in another program, even when this window can still be seen. */
export const useIsWindowInFront = (): boolean => useSyncExternalStore(subscribe, () => document.hasFocus())
