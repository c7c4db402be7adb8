// What this device keeps of a user, and how to get rid of it.

import { DEFAULT_HOTKEYS } from '../../../shared/hotkeys/vocabulary'
import { recall, remember } from '../../storage'
import { userKeys } from '../account/keys'
import { audioAnalyticsBuffer } from '../audio-analytics-buffer'
import { broadcastInvalidation } from '../query'
import { clearAllSonioxRescueRecordings } from '../rescue/migration'
import { notifyHistoryChanged } from '../takes/changes'
import { ONBOARDING_TRANSCRIPTION_UIDS_KEY } from '../takes/demo-takes'

/** Holds the id of the user whose data is on this device. */
export const LAST_USER_ID_KEY = 'wembrix.lastUserId'
/** Holds the address by which that user is known to others. */
export const LAST_USER_EMAIL_KEY = 'wembrix.lastUserEmail'
/**
 * Exists for as long as the clearing after a sign-out is not finished. Until it has begun, it holds the id of whoever has
 * deleted their account and is still to be signed out.
 */
export const CLEARING_KEY = 'wembrix.clearing'
/**
 * Keys that a clearing leaves alone. Without the first two, the next sign-in could not tell whose device this was, or
 * which takes were only tried out.
 */
const SURVIVING_KEYS = [LAST_USER_ID_KEY, ONBOARDING_TRANSCRIPTION_UIDS_KEY, CLEARING_KEY]

/**
 * Removes what one person has chosen and would apply to the next: how soon takes are deleted, or whether recordings
 * are shared.
 */
export function clearPreferences(): void {
  const kept = SURVIVING_KEYS.map((key) => [key, recall(key)] as const)
  try {
    localStorage.clear()
    sessionStorage.clear()
  } catch {
    // Storage that can't be cleared does not keep the rest from being cleared.
  }
  for (const [key, value] of kept) if (value) remember(key, value)
}

/** Clears the history, and what is known of which styles were used where. */
async function clearDatabase(): Promise<void> {
  await window.conveyor.db.reset()
  notifyHistoryChanged()
}

/** Removes all data of the user. It gives false when the history is still there; any other failure is passed over. */
export async function clearUserSpecificData(): Promise<boolean> {
  clearPreferences()
  const { app, localTranscription } = window.conveyor
  // All of them run, even when one fails.
  const [history] = await Promise.allSettled(
    [
      clearDatabase,
      clearAllSonioxRescueRecordings,
      audioAnalyticsBuffer.forget,
      () => app.setHotkeys(DEFAULT_HOTKEYS),
      () => localTranscription.setMode('macos-speech', { isReset: true }),
    ].map(async (clear) => clear()),
  )
  // If somebody else has signed in by now, the core takes their mode from the account again.
  broadcastInvalidation([userKeys.accountInfo()])
  return history!.status === 'fulfilled'
}

const deleteDatabase = (name: string) =>
  new Promise<void>((resolve) => {
    const request = indexedDB.deleteDatabase(name)
    request.onsuccess = request.onerror = request.onblocked = () => resolve()
  })

async function deleteDatabases(): Promise<void> {
  const databases = await indexedDB.databases()
  await Promise.allSettled(databases.map(({ name }) => name && deleteDatabase(name)))
}

async function deleteCaches(): Promise<void> {
  const names = await caches.keys()
  await Promise.allSettled(names.map((name) => caches.delete(name)))
}

/** Removes the databases and caches that the web view keeps by itself, where it has any. */
export async function clearBrowserStorage(): Promise<void> {
  await deleteDatabases().catch(() => {})
  await deleteCaches().catch(() => {})
}
