// A deliberate sign-out leaves nothing of the user on this device. It shows the sign-in screen at once while the
// clearing goes on, so whoever signs in meanwhile waits for its end: it would take their data too.

import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { forget, recall, remember } from '../../storage'
import { createStore } from '../store'
import { useAuth } from './auth'
import {
  CLEARING_KEY,
  clearBrowserStorage,
  clearPreferences,
  clearUserSpecificData,
  LAST_USER_ID_KEY,
} from './local-data'

export const CLEARING_RETRY_MS = 3000
/** What the mark of a clearing holds once that has begun. */
const BEGUN = '1'

/** Whether a clearing is under way. One that was cut short by the end of the application goes on at the next start. */
const isClearing = createStore(recall(CLEARING_KEY) !== null)
/** Who has deleted their account in this window, until nothing of theirs is left here. */
const leaver = createStore<string | null>(null)
let running: Promise<void> | null = null

async function clear(cache: QueryClient): Promise<void> {
  remember(CLEARING_KEY, BEGUN)
  cache.clear()
  while (!(await clearUserSpecificData())) {
    await new Promise((later) => setTimeout(later, CLEARING_RETRY_MS))
  }
  await clearBrowserStorage()
  // The preferences are cleared a second time: some screens have written down their state while they closed.
  clearPreferences()
  forget(CLEARING_KEY)
  isClearing.set(false)
  leaver.set(null)
  running = null
}

/**
 * The account of this user is gone: with the end of their session, which may have come already, this device is
 * cleared. However this window ends before that, the next one signs them out and clears the device.
 */
export function clearAfterSession(userId: string): void {
  // Nothing is left to clear once another user has signed in: that clears the device, too.
  if (recall(LAST_USER_ID_KEY) !== userId) return
  remember(CLEARING_KEY, userId)
  leaver.set(userId)
}

export function clearDevice(cache: QueryClient): Promise<void> {
  isClearing.set(true)
  running ??= clear(cache)
  return running
}

/** Whether this device is still being cleared after a sign-out. `token` is the signed-in user's id. */
export function useClearing(token: string | null | undefined): boolean {
  const cache = useQueryClient()
  const { signOut } = useAuth()
  const leaving = leaver.use()
  // The backend may end the session of a deleted account before its user signs out. What is owed is cleared then, and
  // not at the next start: by that time the device may hold what somebody else has said.
  useEffect(() => {
    const mark = recall(CLEARING_KEY)
    if (mark === null || (leaving && leaving === token)) return
    // Whoever deleted their account is still signed in when the window ended before they left it. Where the backend has
    // ended the session, window and widget say that everything is still here, and signing out takes that back.
    if (mark !== BEGUN && (!token || token === mark)) void signOut()
    void clearDevice(cache)
  }, [cache, token, leaving, signOut])
  return isClearing.use()
}
