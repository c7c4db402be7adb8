import { closeSync, copyFileSync, openSync, readSync, rmSync, writeSync } from 'node:fs'
import type { Database } from 'better-sqlite3'
import SqliteDatabase from '../../shared/sqlite'

const PAGE_BYTES = 4096
/** How a page begins that holds rows of a table. */
const ROWS = 13
const PAGES_AT_ONCE = 500

/**
 * Copies the takes of a damaged database page by page. SQLite finds a page by others that lead to it, and with one of
 * those it loses hundreds. But every page with rows can be read as if it were a table of its own, once it is declared
 * as one. That is done in a copy of the file.
 */
export function copyPages(fresh: Database, damagedPath: string, columns: readonly string[]): void {
  const path = `${damagedPath}.pages`
  try {
    copyFileSync(damagedPath, path)
    const pages = takeApart(path)
    for (let at = 0; at < pages.length; at += PAGES_AT_ONCE) {
      const some = pages.slice(at, at + PAGES_AT_ONCE)
      declare(path, some, columns)
      fresh.prepare('ATTACH ? AS pages').run(path)
      for (const page of some) copyRows(fresh, page, columns)
      fresh.exec('DETACH pages')
    }
  } catch (error) {
    // What SQLite has found by itself has to do, then.
    if (!isOutOfRoom(error)) throw error
  } finally {
    rmSync(path, { force: true })
  }
}

const isOutOfRoom = (error: unknown) =>
  error instanceof Error && 'code' in error && /^(ENOSPC|EDQUOT|SQLITE_FULL)$/.test(String(error.code))

/** Gives the file a first page that knows no tables, and returns the numbers of the pages with rows. */
function takeApart(path: string): number[] {
  const empty = new SqliteDatabase(':memory:')
  const firstPage = empty.exec('PRAGMA user_version = 1').serialize().subarray(0, PAGE_BYTES)
  empty.close()
  // Without this number, the size of the file tells how many pages there are.
  firstPage.fill(0, 28, 32)
  const file = openSync(path, 'r+')
  try {
    writeSync(file, firstPage, 0, PAGE_BYTES, 0)
    const pages: number[] = []
    const start = Buffer.alloc(1)
    for (let page = 2; readSync(file, start, 0, 1, (page - 1) * PAGE_BYTES) > 0; page++) {
      if (start[0] === ROWS) pages.push(page)
    }
    return pages
  } finally {
    closeSync(file)
  }
}

const tableOf = (page: number) => `page_${page}`

function declare(path: string, pages: number[], columns: readonly string[]): void {
  const database = new SqliteDatabase(path).unsafeMode()
  try {
    database.exec('PRAGMA writable_schema = ON; DELETE FROM sqlite_schema')
    const insert = database.prepare(`INSERT INTO sqlite_schema VALUES ('table', $name, $name, $page, $sql)`)
    database.transaction(() => {
      for (const page of pages) {
        const name = tableOf(page)
        insert.run({ name, page, sql: `CREATE TABLE ${name} (${columns.join(', ')})` })
      }
    })()
  } finally {
    database.close()
  }
}

function copyRows(fresh: Database, page: number, columns: readonly string[]): void {
  const names = columns.join(', ')
  try {
    // Pages of other tables are read as well: what they hold makes no take.
    fresh.exec(`INSERT OR IGNORE INTO main.history (${names}) SELECT ${names} FROM pages.${tableOf(page)}
      WHERE created_at GLOB '[0-9][0-9][0-9][0-9]-[0-9][0-9]-*'`)
  } catch {
    // This one is damaged itself.
  }
}
