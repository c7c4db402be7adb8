// A deliberate sign-out leaves nothing of the user on this device. It shows the sign-in screen at once while the
// clearing goes on, so whoever signs in meanwhile waits for its end: it would take their data too.

import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { forget, recall, remember } from '../../storage'
import { createStore } from '../store'
import { CLEARING_KEY, clearBrowserStorage, clearPreferences, clearUserSpecificData } from './local-data'

export const CLEARING_RETRY_MS = 3000

/** Whether a clearing is under way. One that was cut short by the end of the application goes on at the next start. */
const isClearing = createStore(recall(CLEARING_KEY) !== null)
let running: Promise<void> | null = null

async function clear(cache: QueryClient): Promise<void> {
  clearAtNextStart()
  cache.clear()
  while (!(await clearUserSpecificData())) {
    await new Promise((later) => setTimeout(later, CLEARING_RETRY_MS))
  }
  await clearBrowserStorage()
  // The preferences are cleared a second time: some screens have written down their state while they closed.
  clearPreferences()
  forget(CLEARING_KEY)
  isClearing.set(false)
  running = null
}

/** Has the next start clear this device, however this window ends. */
export const clearAtNextStart = (): void => remember(CLEARING_KEY, '1')

export function clearDevice(cache: QueryClient): Promise<void> {
  isClearing.set(true)
  running ??= clear(cache)
  return running
}

/** Whether this device is still being cleared after a sign-out. `token` is the signed-in user's id. */
export function useClearing(token: string | null | undefined): boolean {
  const cache = useQueryClient()
  // The backend may end the session of a deleted account before its user signs out. What is owed is cleared then, and
  // not at the next start: by that time the device may hold what somebody else has said.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the mark is looked at again with each end of a session.
  useEffect(() => {
    if (recall(CLEARING_KEY) !== null) void clearDevice(cache)
  }, [cache, token])
  return isClearing.use()
}
