import type { Database } from 'better-sqlite3'
import SqliteDatabase from '../../shared/sqlite'
import { HISTORY_TABLE, PROTECTED_COLUMNS } from './history/rows'
import { copyPages } from './salvage-pages'
import { createTables, holdsDeletedText, markAsWiped } from './schema'

/** Each table with the columns whose indexes know all its rows, also those on a damaged page of the table. */
const TABLES = {
  history: ['uid', 'created_at', 'app_name'],
  tone_usage: ['key', 'user_uid'],
  tone_widget_selection: ['key', 'user_uid'],
}

/** The columns in the order in which a row holds them, for a file that doesn't tell it. */
const ALL_COLUMNS = Object.keys(HISTORY_TABLE)

export const isDamage = (error: unknown) =>
  error instanceof SqliteDatabase.SqliteError && /^SQLITE_(NOTADB|CORRUPT)/.test(error.code)

/** Where a file ends within a text, the rest is read as zeros, and nothing can be made of it. */
const IS_CUT_OFF = PROTECTED_COLUMNS.map((name) => `instr(${name}, char(0))`).join(' OR ')

export interface Salvaged {
  takes: number
  /** Takes that can't be read any more; null when nothing tells how many there were. */
  lost: number | null
}

/** Copies every row of a damaged database that can still be read into a new file. */
export function salvage(damagedPath: string, freshPath: string): Salvaged {
  // A file that was cut short is opened only for those who take its tables as they are.
  const fresh = new SqliteDatabase(freshPath).unsafeMode()
  try {
    // Damage would end a transaction that covers it all. The file is flushed once, when it is whole.
    fresh.exec('PRAGMA writable_schema = ON; PRAGMA journal_mode = MEMORY; PRAGMA synchronous = OFF')
    fresh.exec('PRAGMA secure_delete = ON')
    createTables(fresh)
    markAsWiped(fresh)
    const known = copyTables(fresh, damagedPath)
    fresh.exec(`DELETE FROM history WHERE ${IS_CUT_OFF}`)
    const takes = fresh.prepare<[], number>('SELECT COUNT(*) FROM history').pluck().get()!
    return { takes, lost: known === null ? null : Math.max(0, known - takes) }
  } finally {
    fresh.close()
  }
}

/** Returns how many takes there were; null when nothing tells that any more. */
function copyTables(fresh: Database, damagedPath: string): number | null {
  const isThere = unlessDamaged(() => fresh.prepare('ATTACH ? AS damaged').run(damagedPath))
  if (!isThere) {
    copyPages(fresh, damagedPath, ALL_COLUMNS)
    return null
  }
  for (const [table, indexed] of Object.entries(TABLES)) copyTable(fresh, table, indexed)
  const known = count(fresh, 'SELECT TOTAL(takes) FROM damaged.history_totals')
  const isWhole = known !== null && known <= (count(fresh, 'SELECT COUNT(*) FROM main.history') ?? 0)
  const columns = columnsOf(fresh, 'history')
  const mayHoldDeleted = unlessDamaged(() => holdsDeletedText(fresh, 'damaged'))
  // What stands in the log alone has to be in the file.
  unlessDamaged(() => fresh.pragma('damaged.wal_checkpoint(TRUNCATE)'))
  fresh.exec('DETACH damaged')
  if (!isWhole && !mayHoldDeleted) copyPages(fresh, damagedPath, columns?.length ? columns : ALL_COLUMNS)
  return known
}

/** Null when what would have to be counted is damaged itself. */
function count(fresh: Database, sql: string): number | null {
  return unlessDamaged(() => fresh.prepare<[], number | null>(sql).pluck().get() ?? null)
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

/** The columns of the damaged table that this version has as well, in their order. */
function columnsOf(fresh: Database, table: string): string[] | null {
  return unlessDamaged(() =>
    fresh
      .prepare<[string, string], string>(
        `SELECT name FROM pragma_table_info(?, 'damaged')
         WHERE name IN (SELECT name FROM pragma_table_info(?, 'main'))`,
      )
      .pluck()
      .all(table, table),
  )
}

function copyTable(fresh: Database, table: string, indexed: string[]): void {
  const columns = columnsOf(fresh, table)
  if (!columns?.length) return
  const names = columns.join(', ')
  const copy = fresh.prepare<[number, number]>(
    `INSERT OR IGNORE INTO main.${table} (${names}) SELECT ${names} FROM damaged.${table} WHERE rowid BETWEEN ? AND ?`,
  )

  /** Halves what can't be read whole, down to the single row. */
  function copyRows(from: number, to: number): void {
    if (from > to || unlessDamaged(() => copy.run(from, to)) || from === to) return
    const middle = Math.floor((from + to) / 2)
    copyRows(from, middle)
    copyRows(middle + 1, to)
  }
  copyRows(1, lastRow(fresh, table, indexed))
}

function lastRow(fresh: Database, table: string, indexed: string[]): number {
  const byTable = `SELECT MAX(rowid) FROM damaged.${table}`
  const byIndex = (column: string) =>
    `SELECT MAX(number) FROM (SELECT rowid AS number FROM damaged.${table} ORDER BY ${column} LIMIT -1)`
  for (const sql of [byTable, ...indexed.map(byIndex)]) {
    const last = count(fresh, sql)
    if (last !== null) return last
  }
  return 0
}
