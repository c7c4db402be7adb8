import type { Database } from 'better-sqlite3'
import SqliteDatabase from '../../shared/sqlite'
import { createTables } from './schema'

/** With the columns whose indexes know all the rows, also those on a damaged page of the table. */
const TABLES = {
  history: ['uid', 'created_at', 'app_name'],
  tone_usage: ['key', 'user_uid'],
  tone_widget_selection: ['key', 'user_uid'],
}

export const isDamage = (error: unknown) =>
  error instanceof SqliteDatabase.SqliteError && /^SQLITE_(NOTADB|CORRUPT)/.test(error.code)

export interface Salvaged {
  takes: number
  /** Takes that can't be read any more; null when nothing tells how many there were. */
  lost: number | null
}

/** Copies every row of a damaged database that can still be read into a new file. */
export function salvage(damagedPath: string, freshPath: string): Salvaged {
  const fresh = new SqliteDatabase(freshPath)
  createTables(fresh)
  fresh.close()

  const damaged = new SqliteDatabase(damagedPath)
  try {
    damaged.prepare('ATTACH ? AS fresh').run(freshPath)
    // Damage would end a transaction that covers it all. The file is flushed once, when it is whole.
    damaged.exec('PRAGMA fresh.journal_mode = MEMORY; PRAGMA fresh.synchronous = OFF')
    for (const [table, indexed] of Object.entries(TABLES)) copyTable(damaged, table, indexed)
    const takes = count(damaged, 'SELECT COUNT(*) FROM fresh.history') ?? 0
    const known = count(damaged, 'SELECT TOTAL(takes) FROM main.history_totals')
    return { takes, lost: known === null ? null : Math.max(0, known - takes) }
  } catch (error) {
    // Nothing in it is a table any more.
    if (isDamage(error)) return { takes: 0, lost: null }
    throw error
  } finally {
    damaged.close()
  }
}

/** Null when what would have to be counted is damaged itself. */
function count(damaged: Database, sql: string): number | null {
  return unlessDamaged(() => damaged.prepare<[], number | null>(sql).pluck().get() ?? null)
}

function unlessDamaged<T>(read: () => T): T | null {
  try {
    return read()
  } catch (error) {
    if (isDamage(error) || isMissing(error)) return null
    throw error
  }
}

/** A table that this version has and the damaged file hasn't. */
const isMissing = (error: unknown) => error instanceof Error && error.message.startsWith('no such')

function copyTable(damaged: Database, table: string, indexed: string[]): void {
  const columns = unlessDamaged(() =>
    damaged
      .prepare<[string, string], string>(
        `SELECT name FROM pragma_table_info(?, 'main')
         WHERE name IN (SELECT name FROM pragma_table_info(?, 'fresh'))`,
      )
      .pluck()
      .all(table, table),
  )
  if (!columns?.length) return
  const names = columns.join(', ')
  const copy = damaged.prepare<[number, number]>(
    `INSERT OR IGNORE INTO fresh.${table} (${names}) SELECT ${names} FROM main.${table} WHERE rowid BETWEEN ? AND ?`,
  )

  /** Halves what can't be read whole, down to the single row. */
  function copyRows(from: number, to: number): void {
    if (from > to || unlessDamaged(() => copy.run(from, to)) || from === to) return
    const middle = Math.floor((from + to) / 2)
    copyRows(from, middle)
    copyRows(middle + 1, to)
  }
  copyRows(1, lastRow(damaged, table, indexed))
}

function lastRow(damaged: Database, table: string, indexed: string[]): number {
  const byTable = `SELECT MAX(rowid) FROM ${table}`
  const byIndex = (column: string) =>
    `SELECT MAX(number) FROM (SELECT rowid AS number FROM ${table} ORDER BY ${column} LIMIT -1)`
  for (const sql of [byTable, ...indexed.map(byIndex)]) {
    const last = count(damaged, sql)
    if (last !== null) return last
  }
  return 0
}
