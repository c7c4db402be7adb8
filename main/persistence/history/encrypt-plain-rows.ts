import type { Database } from 'better-sqlite3'
import { HOLDS_PLAIN_TEXT, PROTECTED_COLUMNS } from '../schema'
import type { HistoryCrypto } from './crypto'

/**
 * Encrypts what was stored while there was no keychain or by a version that didn't encrypt, and wipes the old text
 * from the file. The table `plain_text_left` exists while freed pages may still hold such text, so that a wipe that
 * was cut short is done at the next opening.
 */
export function encryptPlainRows(connection: Database, crypto: HistoryCrypto): void {
  if (!crypto.isAvailable()) {
    connection.exec('CREATE TABLE IF NOT EXISTS plain_text_left (id INTEGER)')
    return
  }
  const rowIds = connection
    .prepare<[], number>(`SELECT rowid FROM history WHERE ${HOLDS_PLAIN_TEXT}`)
    .pluck()
    .all()
  const wipeDue = connection.prepare("SELECT 1 FROM sqlite_master WHERE name = 'plain_text_left'").get()
  if (rowIds.length === 0 && !wipeDue) return

  connection.pragma('secure_delete = ON')
  connection.transaction(() => {
    connection.exec('CREATE TABLE IF NOT EXISTS plain_text_left (id INTEGER)')
    const read = connection.prepare<[number], Record<string, string | null>>(
      `SELECT ${PROTECTED_COLUMNS.join(', ')} FROM history WHERE rowid = ?`,
    )
    const write = connection.prepare(
      `UPDATE history SET ${PROTECTED_COLUMNS.map((name) => `${name} = ?`).join(', ')} WHERE rowid = ?`,
    )
    for (const rowId of rowIds) {
      const row = read.get(rowId)!
      write.run(...PROTECTED_COLUMNS.map((name) => crypto.protectStored(row[name]!)), rowId)
    }
  })()
  wipeFreedText(connection)
}

function wipeFreedText(connection: Database): void {
  try {
    // The log goes into the file, the file is rebuilt without its free pages, and the log of that is emptied too.
    connection.exec('PRAGMA wal_checkpoint(TRUNCATE); VACUUM')
    const [checkpoint] = connection.pragma('wal_checkpoint(TRUNCATE)') as { busy: number }[]
    if (checkpoint?.busy === 0) connection.exec('DROP TABLE plain_text_left')
  } catch {
    // A full disk must not keep people from their history: the next opening tries again.
  }
}
