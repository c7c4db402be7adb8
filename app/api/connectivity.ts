import { useSyncExternalStore } from 'react'

/** True only when the web view is sure of it. */
export const isNavigatorOffline = (): boolean => navigator.onLine === false

function subscribe(listener: () => void): () => void {
  window.addEventListener('online', listener)
  window.addEventListener('offline', listener)
  return () => {
    window.removeEventListener('online', listener)
    window.removeEventListener('offline', listener)
  }
}

export const useIsOnline = (): boolean => useSyncExternalStore(subscribe, () => !isNavigatorOffline())

export const REQUEST_TIMEOUT_MARKER = '__request_timeout__'

export const isRequestTimeoutError = (error: unknown): boolean =>
  error instanceof Error && error.message === REQUEST_TIMEOUT_MARKER

/** Stops waiting after a while. The work itself goes on, and what becomes of it is ignored. */
export function withRequestTimeout<T>(work: Promise<T>, ms: number): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(REQUEST_TIMEOUT_MARKER)), ms)
    work.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
