import { useSyncExternalStore } from 'react'

/** Whether the web view is sure that there is no network. It often notices nothing. */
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

const REQUEST_TIMEOUT_MARKER = '__request_timeout__'

export const isRequestTimeoutError = (error: unknown): boolean =>
  error instanceof Error && error.message === REQUEST_TIMEOUT_MARKER

/** Rejects when the work takes longer than it may. The work itself goes on, and its result is ignored. */
export function withRequestTimeout<T>(work: Promise<T>, ms: number): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(REQUEST_TIMEOUT_MARKER)), ms)
    work.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
