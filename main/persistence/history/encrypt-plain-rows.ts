import type { AppDatabase } from '../database'
import { HOLDS_PLAIN_TEXT } from '../schema'
import type { HistoryCrypto } from './crypto'
import { PROTECTED_COLUMNS } from './rows'

/** The core has other things to do in between. */
const STEP_MS = 8
const PAUSE_MS = 15

/**
 * Encrypts what was stored while there was no keychain or by a version that didn't encrypt: some rows at a time, and
 * at the next opening the rest. What it overwrites is wiped by the database itself.
 */
export function createPlainRowEncryption({
  database,
  crypto,
}: {
  database: AppDatabase
  crypto: HistoryCrypto
}) {
  const { prepare, transaction } = database
  let next: NodeJS.Timeout | undefined

  function start(): void {
    clearTimeout(next)
    next = setTimeout(step, PAUSE_MS)
    next.unref()
  }

  function step(): void {
    if (!database.isOpen() || !crypto.isAvailable()) return
    try {
      if (transaction(encryptSome)) start()
      // The log still has the text as it was.
      else database.getDatabase().pragma('wal_checkpoint(TRUNCATE)')
    } catch {
      // A full disk must not keep people from their history: the next opening tries again.
    }
  }

  /** Whether there may be more. */
  function encryptSome(): boolean {
    const end = performance.now() + STEP_MS
    const read = prepare<Record<string, string | null>>(
      `SELECT uid, ${PROTECTED_COLUMNS.join(', ')} FROM history WHERE ${HOLDS_PLAIN_TEXT} LIMIT 1`,
    )
    const write = prepare(
      `UPDATE history SET ${PROTECTED_COLUMNS.map((name) => `${name} = ?`).join(', ')} WHERE uid = ?`,
    )
    while (performance.now() < end) {
      const row = read.get()
      if (!row) return false
      write.run(...PROTECTED_COLUMNS.map((name) => crypto.protectStored(row[name]!)), row.uid)
    }
    return true
  }

  return { start }
}
