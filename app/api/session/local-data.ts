// What this device keeps of a user, and how to get rid of it.

import { DEFAULT_HOTKEYS } from '../../../shared/hotkeys/vocabulary'
import { ACTIVE_NAV_STORAGE_KEY } from '../../navigation/navigation'

/** The history, and which styles were used where. */
async function clearDatabase(): Promise<void> {
  await window.conveyor.db.reset()
  void window.conveyor.app.broadcastHistoryChanged().catch(() => {})
}

/** False when the history is still there. Everything else that fails is passed over. */
export async function clearUserSpecificData(): Promise<boolean> {
  try {
    localStorage.removeItem(ACTIVE_NAV_STORAGE_KEY)
  } catch {
    // The next user starts on the same page.
  }
  const { app, localTranscription, rescueStore } = window.conveyor
  const [history] = await Promise.allSettled([
    clearDatabase(),
    rescueStore.clear(),
    app.setHotkeys(DEFAULT_HOTKEYS),
    localTranscription.setMode('macos-speech'),
  ])
  return history.status === 'fulfilled'
}

const deleteDatabase = (name: string) =>
  new Promise<void>((resolve) => {
    const request = indexedDB.deleteDatabase(name)
    request.onsuccess = request.onerror = request.onblocked = () => resolve()
  })

/** The web view's own databases and caches. */
export async function clearBrowserStorage(): Promise<void> {
  const databases = (await indexedDB.databases?.().catch(() => [])) ?? []
  await Promise.allSettled(databases.map(({ name }) => name && deleteDatabase(name)))
  const names = (await globalThis.caches?.keys().catch(() => [])) ?? []
  await Promise.allSettled(names.map((name) => caches.delete(name)))
}
