import { join } from 'node:path'
import type { Encryption } from '../../platform'
import { APP_DATABASE_FILENAME, createAppDatabase } from './database'
import { createHistoryCrypto } from './history/crypto'
import { createHistoryStore } from './history/store'
import { createDeviceSettings } from './settings/settings'
import { createToneUsageStore } from './tones/store'

export { registerDbHandlers, registerRescueStoreHandlers } from './handlers'
export { createRescueStore, type RescueStore } from './rescue/store'
export { sortToneOptionsWithUsage } from './tones/ranking'

interface PersistenceDeps {
  /** The user-data folder, which exists. */
  folder: string
  encryption: Encryption
  clock: { now(): number }
}

export type Persistence = ReturnType<typeof createPersistence>

/** Everything that is kept in the user-data folder but the rescue recordings, which need to know the user. */
export function createPersistence({ folder, encryption, clock }: PersistenceDeps) {
  const crypto = createHistoryCrypto(encryption)
  const database = createAppDatabase({ path: join(folder, APP_DATABASE_FILENAME), crypto })
  return {
    database,
    history: createHistoryStore({ database, crypto, clock }),
    toneUsage: createToneUsageStore({ database, clock }),
    settings: createDeviceSettings(folder),
  }
}
