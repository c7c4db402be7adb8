// What this device keeps of a user, and how to get rid of it.

import { DEFAULT_HOTKEYS } from '../../../shared/hotkeys/vocabulary'
import { recall, remember } from '../../storage'
import { userKeys } from '../account/keys'
import { audioAnalyticsBuffer } from '../audio-analytics-buffer'
import { broadcastInvalidation } from '../query'
import { clearAllSonioxRescueRecordings } from '../rescue/migration'
import { notifyHistoryChanged } from '../takes/changes'
import { ONBOARDING_TRANSCRIPTION_UIDS_KEY } from '../takes/demo-takes'

/** Whose data it is. */
export const LAST_USER_ID_KEY = 'wembrix.lastUserId'
/** Is there for as long as a clearing after a sign-out is not through. */
export const CLEARING_KEY = 'wembrix.clearing'
/** Without the first two, a sign-in could not tell whose device this was or which takes were only tried out. */
const SURVIVING_KEYS = [LAST_USER_ID_KEY, ONBOARDING_TRANSCRIPTION_UIDS_KEY, CLEARING_KEY]

/** What one person has chosen would apply to the next: how soon takes are deleted, or whether recordings are shared. */
export function clearPreferences(): void {
  const kept = SURVIVING_KEYS.map((key) => [key, recall(key)] as const)
  try {
    localStorage.clear()
    sessionStorage.clear()
  } catch {
    // The rest goes all the same.
  }
  for (const [key, value] of kept) if (value) remember(key, value)
}

/** The history, and which styles were used where. */
async function clearDatabase(): Promise<void> {
  await window.conveyor.db.reset()
  notifyHistoryChanged()
}

/** False when the history is still there. Everything else that fails is passed over. */
export async function clearUserSpecificData(): Promise<boolean> {
  clearPreferences()
  const { app, localTranscription } = window.conveyor
  // Each begins whatever becomes of the others.
  const [history] = await Promise.allSettled(
    [
      clearDatabase,
      clearAllSonioxRescueRecordings,
      audioAnalyticsBuffer.forget,
      () => app.setHotkeys(DEFAULT_HOTKEYS),
      () => localTranscription.setMode('macos-speech'),
    ].map(async (clear) => clear()),
  )
  // Somebody may have signed in by now: the core takes their mode from the account again.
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

/** The web view's own databases and caches, where it has any. */
export async function clearBrowserStorage(): Promise<void> {
  await deleteDatabases().catch(() => {})
  await deleteCaches().catch(() => {})
}
