import type { Database, Statement } from 'better-sqlite3'
import SqliteDatabase from '../../shared/sqlite'
import { openCopy, openFile, removeDamagedFiles, removeFile, replaceDamagedFile } from './database-file'
import type { Prepare } from './prepare'
import { isDamage, type Salvaged } from './salvage'
import { holdsDeletedText, markAsWiped } from './schema'

export const APP_DATABASE_FILENAME = 'app.sqlite'

/** The disk is full, or the folder or the copy that is read instead takes no writes. */
const isRefusedWrite = (error: unknown) =>
  error instanceof SqliteDatabase.SqliteError && /^SQLITE_(CANTOPEN|READONLY|FULL|IOERR)/.test(error.code)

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
      return openFile(path)
    } catch (error) {
      if (isDamage(error)) {
        salvageFile()
        return openFile(path)
      }
      if (!isRefusedWrite(error)) throw error
      isCopy = true
      return openCopy(path)
    }
  }

  function salvageFile(): void {
    close()
    const salvaged = replaceDamagedFile(path)
    onSalvaged?.(salvaged)
  }

  /** Takes that were cleared must be gone from the log and from damaged files, too, and none on its way may come in. */
  function finishClearing(): void {
    clearings++
    try {
      connection?.pragma('wal_checkpoint(TRUNCATE)')
    } catch {
      // On a full disk the log goes when the application ends.
    }
    removeDamagedFiles(path)
  }

  function getDatabase(): Database {
    if (!connection) {
      connection = open()
      onOpened?.()
    }
    return connection
  }

  /** Rewrites a file of an earlier version, which takes seconds for a long history and is done once. */
  function wipeFreePages(database: Database): void {
    if (isCopy || !holdsDeletedText(database)) return
    try {
      database.exec('VACUUM')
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
      salvageFile()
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

    /** The operations of a store, each of them as an attempt. */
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
        removeFile(path)
      }
      finishClearing()
    },
  }
}
