import { useSyncExternalStore } from 'react'

const CHANGES = ['focus', 'blur']

/**
 * Takes the keyboard back into the page. Tab leads out of it behind its last element, though nothing else in the
 * window takes the keyboard. While another program is in front, this changes nothing.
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

/** Whether this window is in front. It is not while the user is in another program, even when it can still be seen. */
export const useIsWindowInFront = (): boolean => useSyncExternalStore(subscribe, () => document.hasFocus())
