// Earlier versions kept the recordings in the web view's own database.

export const SONIOX_RESCUE_DB_NAME = 'tavix-soniox-rescue'
const SONIOX_RESCUE_DB_VERSION = 1
export const SONIOX_RESCUE_STORE = 'recordings'

/**
 * Opening a name that does not exist yet creates the database with an empty store, so even a
 * listing would bring it into being. That is why a migration asks legacyRescueDbExists first.
 */
function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    // A throw inside the promise's executor becomes a rejection, so callers meet this failure the
    // same way as one from the request.
    if (!globalThis.indexedDB) throw new Error('IndexedDB is not available in this renderer context.')
    const request = indexedDB.open(SONIOX_RESCUE_DB_NAME, SONIOX_RESCUE_DB_VERSION)
    request.onupgradeneeded = () => {
      const { result: database } = request
      if (database.objectStoreNames.contains(SONIOX_RESCUE_STORE)) return
      const store = database.createObjectStore(SONIOX_RESCUE_STORE, { keyPath: 'id' })
      for (const index of ['transcriptionUid', 'updatedAt']) store.createIndex(index, index)
    }
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error ?? new Error('Failed to open recovery database.'))
  })
}

/**
 * Each call has its own connection and a single request in a single transaction. The promise
 * resolves when the transaction completes, not when the request succeeds: a request can succeed
 * and its transaction still abort, and then a row would count as deleted although it is still
 * there.
 */
async function transact<T>(
  mode: IDBTransactionMode,
  operate: (store: IDBObjectStore) => IDBRequest<T>,
  failed: string,
): Promise<T> {
  const database = await open()
  try {
    return await new Promise<T>((resolve, reject) => {
      const transaction = database.transaction(SONIOX_RESCUE_STORE, mode)
      const request = operate(transaction.objectStore(SONIOX_RESCUE_STORE))
      request.onerror = () => reject(request.error ?? new Error(failed))
      transaction.oncomplete = () => resolve(request.result)
      transaction.onerror = () => reject(transaction.error ?? new Error('Recovery transaction failed.'))
      transaction.onabort = () => reject(transaction.error ?? new Error('Recovery transaction aborted.'))
    })
  } finally {
    // This runs after success and failure alike, since a connection left open would hold up the
    // deletion of the database.
    database.close()
  }
}

export async function listLegacyRecordings(): Promise<Record<string, unknown>[]> {
  const failed = 'Failed to list recovery recordings.'
  const rows: unknown = await transact('readonly', (store) => store.getAll(), failed)
  return Array.isArray(rows) ? rows : []
}

export const deleteLegacyRecording = (id: string): Promise<unknown> =>
  transact('readwrite', (store) => store.delete(id), 'Failed to delete recovery recording.')

export const clearLegacyRecordings = (): Promise<unknown> =>
  transact('readwrite', (store) => store.clear(), 'Failed to clear recovery recordings.')

/** Whether the old database exists. A web view that can't list its databases may have it. */
export async function legacyRescueDbExists(): Promise<boolean> {
  // A missing `indexedDB` or `databases` function throws in here too, and so also counts as "may
  // exist".
  try {
    const databases = await indexedDB.databases()
    return databases.some(({ name }) => name === SONIOX_RESCUE_DB_NAME)
  } catch {
    return true
  }
}
