import { existsSync, renameSync } from 'node:fs'
import SqliteDatabase, { type Database, type Statement } from 'better-sqlite3'
import type { HistoryCrypto } from './history/crypto'
import { encryptPlainRows } from './history/encrypt-plain-rows'
import { createSchema } from './schema'

export const APP_DATABASE_FILENAME = 'app.sqlite'

const isDamage = (error: unknown) =>
  error instanceof SqliteDatabase.SqliteError && /^SQLITE_(NOTADB|CORRUPT)/.test(error.code)

export type AppDatabase = ReturnType<typeof createAppDatabase>

/** The application's one connection. It opens with the first operation that needs it, also after a close. */
export function createAppDatabase({ path, crypto }: { path: string; crypto: HistoryCrypto }) {
  let connection: Database | null = null
  const statements = new Map<string, Statement<unknown[], unknown>>()

  function open(): Database {
    try {
      return openFile()
    } catch (error) {
      if (!isDamage(error)) throw error
      putAside()
      return openFile()
    }
  }

  /** Takes to come must not be lost with those in a damaged file. It stays beside the new one, for whoever can rescue it. */
  function putAside(): void {
    const aside = `${path}.damaged-${Date.now()}`
    for (const part of ['', '-wal', '-shm'])
      if (existsSync(path + part)) renameSync(path + part, aside + part)
  }

  function openFile(): Database {
    const opening = new SqliteDatabase(path, { timeout: 5000 })
    try {
      opening.exec(`
        PRAGMA journal_mode = WAL;
        PRAGMA synchronous = NORMAL;
        PRAGMA foreign_keys = ON;
        PRAGMA temp_store = MEMORY;
      `)
      createSchema(opening)
      encryptPlainRows(opening, crypto)
      return opening
    } catch (error) {
      opening.close()
      throw error
    }
  }

  function getDatabase(): Database {
    connection ??= open()
    return connection
  }

  /** Each text is prepared once for the life of the connection. */
  function prepare<Row = unknown>(sql: string): Statement<unknown[], Row> {
    const database = getDatabase()
    let statement = statements.get(sql)
    if (!statement) {
      statement = database.prepare<unknown[], unknown>(sql)
      statements.set(sql, statement)
    }
    return statement as Statement<unknown[], Row>
  }

  return {
    getDatabase,
    prepare,
    /** All of it or, when it throws, nothing. */
    transaction: <T>(run: () => T): T => getDatabase().transaction(run)(),

    closeAppDatabase(): void {
      connection?.close()
      connection = null
      statements.clear()
    },

    resetAppDatabase(): void {
      getDatabase().exec(`
        DELETE FROM history; DELETE FROM tone_usage; DELETE FROM tone_widget_selection;
        DELETE FROM history_totals;
      `)
    },
  }
}
