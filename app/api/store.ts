import { useSyncExternalStore } from 'react'

/** A value of the window that outlives its screens. Until it is replaced, it stays the same object. */
export function createStore<T>(initial: T) {
  let value = initial
  const listeners = new Set<() => void>()

  const store = {
    get: () => value,
    set(next: T): void {
      if (Object.is(next, value)) return
      value = next
      for (const listener of [...listeners]) listener()
    },
    subscribe(listener: () => void) {
      const entry = () => listener()
      listeners.add(entry)
      return () => void listeners.delete(entry)
    },
  }
  return { ...store, use: () => useSyncExternalStore(store.subscribe, store.get) }
}
