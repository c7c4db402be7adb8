import {
  closeSync,
  existsSync,
  fsyncSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { Database, Statement } from 'better-sqlite3'
import SqliteDatabase from '../../shared/sqlite'
import type { Prepare } from './prepare'
import { isDamage, type Salvaged, salvage } from './salvage'
import { createSchema, holdsDeletedText, markAsWiped } from './schema'

export const APP_DATABASE_FILENAME = 'app.sqlite'

const DAMAGED = '.damaged-'

/** SQLite's log and what its connections share lie beside the file. */
const PARTS = ['', '-wal', '-shm']

/** The disk is full, or the folder or the copy that is read instead takes no writes. */
const isRefusedWrite = (error: unknown) =>
  error instanceof SqliteDatabase.SqliteError && /^SQLITE_(CANTOPEN|READONLY|FULL|IOERR)/.test(error.code)

/** SQLite gives the files that it lays beside it the same rights. */
const createPrivateFile = (path: string) => writeFileSync(path, '', { mode: 0o600 })

function flush(path: string): void {
  const file = openSync(path, 'r+')
  fsyncSync(file)
  closeSync(file)
}

interface AppDatabaseDeps {
  path: string
  onOpened?(): void
  /** Part of the file could not be read any more; what could be is in a new one. */
  onSalvaged?(salvaged: Salvaged): void
  /** Something was not kept, since the disk is full or the folder can't be written to. */
  onRefusedWrite?(): void
}

export type AppDatabase = ReturnType<typeof createAppDatabase>

/** The application's one connection. It opens with the first operation that needs it, also after a close. */
export function createAppDatabase({ path, onOpened, onSalvaged, onRefusedWrite }: AppDatabaseDeps) {
  let connection: Database | null = null
  /** The file can't be written to: this is a copy of it in memory. */
  let isCopy = false
  /** Nothing helps: a damaged page costs what stands on it, and no more time. */
  let isBeyondRepair = false
  const statements = new Map<string, Statement<unknown[], unknown>>()
  let clearings = 0

  function open(): Database {
    try {
      return openFile()
    } catch (error) {
      if (isDamage(error)) {
        replaceDamagedFile()
        return openFile()
      }
      if (!isRefusedWrite(error)) throw error
      isCopy = true
      return openCopy()
    }
  }

  function openFile(): Database {
    const isNew = !existsSync(path)
    if (isNew) createPrivateFile(path)
    const opening = new SqliteDatabase(path, { timeout: 5000 })
    try {
      opening.exec(`
        PRAGMA journal_mode = WAL;
        PRAGMA synchronous = NORMAL;
        PRAGMA foreign_keys = ON;
        PRAGMA temp_store = MEMORY;
        PRAGMA secure_delete = ON;
        PRAGMA wal_autocheckpoint = 250;
      `)
      createSchema(opening)
      if (isNew) markAsWiped(opening)
      return opening
    } catch (error) {
      opening.close()
      throw error
    }
  }

  function openCopy(): Database {
    const file = readWithLog()
    // There is no log in memory: the file must not ask for one.
    if (file.length > 0) file.fill(1, 18, 20)
    const copy = new SqliteDatabase(file)
    createSchema(copy)
    copy.pragma('query_only = ON')
    return copy
  }

  /** After a crash the latest takes stand in the log alone, and without them the rest may make no sense. */
  function readWithLog(): Buffer {
    const file = new SqliteDatabase(path)
    try {
      // Nobody else reads along, so that no further file is needed.
      file.pragma('locking_mode = EXCLUSIVE')
      return file.serialize()
    } catch {
      return readFileSync(path)
    } finally {
      file.close()
    }
  }

  /**
   * Takes to come must not be lost with those in a damaged file. It stays beside the new one, for whoever can rescue
   * more of it.
   */
  function replaceDamagedFile(): void {
    close()
    const fresh = `${path}.new`
    for (const part of PARTS) rmSync(fresh + part, { force: true })
    createPrivateFile(fresh)
    const salvaged = salvage(path, fresh)
    flush(fresh)
    const aside = `${path}${DAMAGED}${Date.now()}`
    for (const part of PARTS) if (existsSync(path + part)) renameSync(path + part, aside + part)
    renameSync(fresh, path)
    onSalvaged?.(salvaged)
  }

  /** People want their takes to be gone: neither the log nor an old copy may keep them, nor one on its way in. */
  function finishClearing(): void {
    clearings++
    try {
      connection?.pragma('wal_checkpoint(TRUNCATE)')
    } catch {
      // On a full disk the log goes when the application ends.
    }
    const folder = dirname(path)
    for (const name of readdirSync(folder))
      if (name.startsWith(basename(path) + DAMAGED)) rmSync(join(folder, name), { force: true })
  }

  function getDatabase(): Database {
    if (!connection) {
      connection = open()
      onOpened?.()
    }
    return connection
  }

  /** Takes seconds for a long history, and is done once. */
  function wipeFreePages(database: Database): void {
    if (isCopy || !holdsDeletedText(database)) return
    try {
      database.exec('DROP TABLE IF EXISTS plain_text_left; VACUUM')
      markAsWiped(database)
    } catch {
      // On a full disk there is no room for it: the next end of the application tries again.
    }
  }

  function close(): void {
    connection?.close()
    connection = null
    isCopy = false
    statements.clear()
  }

  /** Whether what made an operation fail is out of its way now. */
  function mend(error: unknown): boolean {
    if (connection?.inTransaction) return false
    if (isDamage(error)) return !isCopy && !isBeyondRepair && repair()
    if (!isCopy || !isRefusedWrite(error)) return false
    close()
    getDatabase()
    return !isCopy
  }

  function repair(): boolean {
    try {
      replaceDamagedFile()
      return true
    } catch {
      isBeyondRepair = true
      return false
    }
  }

  const prepare: Prepare = <Row>(sql: string) => {
    const database = getDatabase()
    let statement = statements.get(sql)
    if (!statement) {
      statement = database.prepare<unknown[], unknown>(sql)
      statements.set(sql, statement)
    }
    return statement as Statement<unknown[], Row>
  }

  /** Tries once more what met a damaged file, or one that couldn't be written to. */
  function attempt<T>(run: () => T, isLast = false): T {
    try {
      return run()
    } catch (error) {
      if (!isLast && mend(error)) return attempt(run, true)
      if (isRefusedWrite(error)) onRefusedWrite?.()
      throw error
    }
  }

  return {
    getDatabase,
    prepare,
    attempt,
    isOpen: () => connection !== null,
    /** All of it or, when it throws, nothing. */
    transaction: <T>(run: () => T): T => getDatabase().transaction(run)(),

    /** The same operations, each of them attempted. */
    // biome-ignore lint/suspicious/noExplicitAny: whatever an operation takes and gives
    mending<Store extends Record<string, (...args: any[]) => unknown>>(store: Store): Store {
      const mended = Object.entries(store).map(([name, run]) => [
        name,
        (...args: unknown[]) => attempt(() => run(...args)),
      ])
      return Object.fromEntries(mended)
    },

    finishClearing,
    countClearings: () => clearings,

    closeAppDatabase(): void {
      if (connection) wipeFreePages(connection)
      close()
    },

    resetAppDatabase(): void {
      try {
        getDatabase().exec(`
          DELETE FROM history; DELETE FROM tone_usage; DELETE FROM tone_widget_selection;
          DELETE FROM history_totals;
        `)
      } catch (error) {
        if (!isRefusedWrite(error)) throw error
        // A full disk has no room for the log of a deletion. The file itself can go.
        close()
        for (const part of PARTS) rmSync(path + part, { force: true })
      }
      finishClearing()
    },
  }
}
