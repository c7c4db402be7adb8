import { useSyncExternalStore } from 'react'

const CHANGES = ['focus', 'blur']

/**
 * Tab leads out of the page behind its last element, though nothing else in the window takes the keyboard. While
 * another program is in front, this changes nothing.
 */
const takeFocusBack = () => void setTimeout(() => window.focus())

function subscribe(onChange: () => void): () => void {
  for (const change of CHANGES) window.addEventListener(change, onChange)
  window.addEventListener('blur', takeFocusBack)
  return () => {
    for (const change of CHANGES) window.removeEventListener(change, onChange)
    window.removeEventListener('blur', takeFocusBack)
  }
}

/** False while the user is in another program, even when this window can still be seen. */
export const useIsWindowInFront = (): boolean => useSyncExternalStore(subscribe, () => document.hasFocus())
