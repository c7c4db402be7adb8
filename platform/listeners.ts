import type { Unsubscribe } from './unsubscribe'
import type { UpdateEvents } from './updates'

/** The listeners of one event, called in the order they came. */
export function createListeners<Args extends unknown[] = []>() {
  const listeners = new Set<{ call(...args: Args): void }>()

  return {
    add(call: (...args: Args) => void): Unsubscribe {
      const entry = { call }
      listeners.add(entry)
      return () => void listeners.delete(entry)
    },
    emit(...args: Args): void {
      for (const { call } of [...listeners]) {
        try {
          call(...args)
        } catch (error) {
          // One listener's fault is reported as uncaught and keeps nothing from the others.
          queueMicrotask(() => {
            throw error
          })
        }
      }
    },
    get isEmpty() {
      return listeners.size === 0
    },
  }
}
type Listeners<Args extends unknown[] = []> = ReturnType<typeof createListeners<Args>>

export const createUpdateListeners = (): {
  [Event in keyof UpdateEvents]: Listeners<UpdateEvents[Event]>
} => ({
  checking: createListeners(),
  available: createListeners(),
  notAvailable: createListeners(),
  progress: createListeners(),
  downloaded: createListeners(),
  error: createListeners(),
})
