import { join } from 'node:path'
import type { Encryption } from '../../platform'
import { APP_DATABASE_FILENAME, createAppDatabase } from './database'
import { createHistoryCrypto } from './history/crypto'
import { createPlainRowEncryption } from './history/encrypt-plain-rows'
import { createHistoryStore } from './history/store'
import type { HistoryNotices } from './notices'
import { createDeviceSettings } from './settings/settings'
import { createToneUsageStore } from './tones/store'

export { registerDbHandlers, registerRescueStoreHandlers } from './handlers'
export { createHistoryNotices } from './notices'
export { createRescueStore, type RescueStore } from './rescue/store'

interface PersistenceDeps extends Partial<HistoryNotices> {
  /** The user-data folder, which exists. */
  folder: string
  encryption: Encryption
  clock: { now(): number }
}

export type Persistence = ReturnType<typeof createPersistence>

/** The database and this device's settings. The rescue recordings are made apart: they need to know the user. */
export function createPersistence({ folder, encryption, clock, ...notices }: PersistenceDeps) {
  const crypto = createHistoryCrypto(encryption)
  const database = createAppDatabase({
    path: join(folder, APP_DATABASE_FILENAME),
    onOpened: () => plainRows.start(),
    ...notices,
  })
  const plainRows = createPlainRowEncryption({ database, crypto })
  encryption.onAvailable(plainRows.start)
  return {
    database,
    history: database.mending(createHistoryStore({ database, crypto, clock })),
    toneUsage: database.mending(createToneUsageStore({ database, clock })),
    settings: createDeviceSettings(folder),
  }
}
