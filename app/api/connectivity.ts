import { useSyncExternalStore } from 'react'

/** The backend has answered since the web view said that there is no network. */
let isProven = false

/**
 * Whether the web view says that there is no network, and nothing speaks against it. It often notices nothing, and knows
 * of no network that the system doesn't look after itself.
 */
export const isNavigatorOffline = (): boolean => navigator.onLine === false && !isProven

/** To be called when the backend answers although the web view says that there is no network. */
export function proveOnline(): void {
  isProven = true
  const forget = () => {
    isProven = false
  }
  // Before anybody else hears of it.
  window.addEventListener('offline', forget, { once: true, capture: true })
  window.dispatchEvent(new Event('online'))
}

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
