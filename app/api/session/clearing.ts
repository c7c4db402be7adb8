// A deliberate sign-out leaves nothing of the user on this device. It shows the sign-in screen at once while the
// clearing goes on, so whoever signs in meanwhile waits for its end: it would take their data too.

import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { recall, remember } from '../../navigation/navigation'
import { createStore } from '../store'
import { clearBrowserStorage, clearUserSpecificData, LAST_USER_ID_KEY } from './local-data'

/** Is there for as long as a clearing is not through: the next start of the application finishes it. */
export const CLEARING_KEY = 'wembrix.clearing'
export const CLEARING_RETRY_MS = 3000
/** Without these, the next sign-in could not tell whose device this was or which takes were only tried out. */
const SURVIVING_KEYS = [LAST_USER_ID_KEY, 'wembrix.onboardingTranscriptionUids']

const isClearing = createStore(recall(CLEARING_KEY) !== null)
let running: Promise<void> | null = null

function clearPreferences(): void {
  const kept = SURVIVING_KEYS.map((key) => [key, recall(key)] as const)
  try {
    localStorage.clear()
    sessionStorage.clear()
  } catch {
    // The rest goes all the same.
  }
  for (const [key, value] of kept) if (value) remember(key, value)
}

async function clear(cache: QueryClient): Promise<void> {
  clearPreferences()
  remember(CLEARING_KEY, '1')
  cache.clear()
  while (!(await clearUserSpecificData())) {
    await new Promise((later) => setTimeout(later, CLEARING_RETRY_MS))
  }
  await clearBrowserStorage()
  // Once more: some of what the window showed until now has written down its state.
  clearPreferences()
  isClearing.set(false)
  running = null
}

export function clearDevice(cache: QueryClient): Promise<void> {
  isClearing.set(true)
  running ??= clear(cache)
  return running
}

/** Whether this device is still being cleared after a sign-out. */
export function useClearing(): boolean {
  const cache = useQueryClient()
  useEffect(() => {
    if (isClearing.get()) void clearDevice(cache)
  }, [cache])
  return isClearing.use()
}
