import { spawn } from 'node:child_process'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import SqliteDatabase from 'better-sqlite3'
import { describe, expect, test } from 'vitest'
import { createPersistence } from '.'
import { createKeychain, takeAt, temporaryFolder } from './testing'

const clock = { now: () => Date.parse('2025-03-01T10:00:00.000Z') }
const holds = (folder: string, word: string) =>
  readdirSync(folder).some((name) => readFileSync(join(folder, name)).includes(word))

/** As the first versions left it: plain text, three columns missing, some rows deleted. */
function writeOldDatabase(folder: string, takes: number): void {
  const old = new SqliteDatabase(join(folder, 'app.sqlite'))
  old.exec(`
    PRAGMA journal_mode = WAL;
    CREATE TABLE history (uid TEXT PRIMARY KEY, user_id TEXT NOT NULL, source_type TEXT NOT NULL,
      raw_transcript TEXT NOT NULL, raw_transcript_with_speakers TEXT, speaker_turns_json TEXT NOT NULL DEFAULT '[]',
      raw_word_count REAL NOT NULL, raw_wpm REAL NOT NULL, processed_word_count REAL NOT NULL,
      processed_wpm REAL NOT NULL, app_name TEXT NOT NULL, package_id TEXT NOT NULL, platform TEXT NOT NULL,
      duration_seconds REAL NOT NULL, processed_texts_json TEXT NOT NULL, created_at TEXT NOT NULL,
      synced INTEGER NOT NULL DEFAULT 0);`)
  const insert = old.prepare(`INSERT INTO history VALUES
    (?, 'user_a', 'transcript', ?, 'Speaker 1: rhubarb', '[{"text":"rhubarb"}]', 1, 60, 1, 60, 'Editor', '', 'linux', 1, '[]', ?, 0)`)
  for (let i = 0; i < takes; i++) {
    insert.run(`old-${i}`, `rhubarb ${i} `.repeat(300), `2024-01-01T00:00:${10 + i}.000Z`)
  }
  old.exec("DELETE FROM history WHERE uid IN ('old-1', 'old-2')")
  old.close()
}

describe('a database of an earlier version', () => {
  test('shows every row and keeps no plain text in any file', () => {
    const folder = temporaryFolder()
    writeOldDatabase(folder, 10)
    expect(holds(folder, 'rhubarb')).toBe(true)
    const { history, database } = createPersistence({ folder, encryption: createKeychain(), clock })

    const takes = history.listHistoryRecords()
    expect(takes).toHaveLength(8)
    expect(takes[0]!.rawTranscript).toContain('rhubarb 9')
    expect(takes[0]!.voiceCommandRaw).toBeNull()
    expect(history.countHistoryForUser('user_a')).toEqual({ total: 8, unsynced: 8 })
    expect(holds(folder, 'rhubarb')).toBe(false)
    database.closeAppDatabase()
    expect(holds(folder, 'rhubarb')).toBe(false)
  })

  test('is wiped at this opening when an earlier one was cut short after the rows were encrypted', () => {
    const folder = temporaryFolder()
    writeOldDatabase(folder, 10)
    const interrupted = new SqliteDatabase(join(folder, 'app.sqlite'))
    interrupted.exec('CREATE TABLE plain_text_left (id INTEGER); DELETE FROM history')
    interrupted.close()
    expect(holds(folder, 'rhubarb')).toBe(true)

    const { database } = createPersistence({ folder, encryption: createKeychain(), clock })
    const marker = "SELECT 1 FROM sqlite_master WHERE name = 'plain_text_left'"
    expect(database.prepare(marker).get()).toBeUndefined()
    expect(holds(folder, 'rhubarb')).toBe(false)
  })
})

test('text stored without a keychain is encrypted once there is one, deleted text included', () => {
  const folder = temporaryFolder()
  const encryption = createKeychain()
  encryption.locked = true
  const { history, database } = createPersistence({ folder, encryption, clock })
  history.saveHistoryRecord(takeAt('2025-01-01T00:00:00.000Z', { uid: 'a', rawTranscript: 'rhubarb' }))
  history.saveHistoryRecord(takeAt('2025-01-01T00:00:00.000Z', { uid: 'b', rawTranscript: 'marzipan' }))
  history.deleteHistoryRecord('b')
  expect(history.getHistoryRecord('a')?.rawTranscript).toBe('rhubarb')
  database.closeAppDatabase()

  encryption.locked = false
  expect(history.getHistoryRecord('a')?.rawTranscript).toBe('rhubarb')
  expect(holds(folder, 'rhubarb')).toBe(false)
  expect(holds(folder, 'marzipan')).toBe(false)
})

test('a file that is no database any more is put aside, and takes are kept again', () => {
  const folder = temporaryFolder()
  writeFileSync(join(folder, 'app.sqlite'), 'damaged '.repeat(1000))
  const { history } = createPersistence({ folder, encryption: createKeychain(), clock })
  history.saveHistoryRecord(takeAt('2025-01-01T00:00:00.000Z'))
  expect(history.listHistoryRecords()).toHaveLength(1)
  expect(holds(folder, 'damaged damaged')).toBe(true)
})

test('every answered save survives a kill', async () => {
  const folder = temporaryFolder()
  const child = spawn(process.execPath, ['--import', 'tsx', join(__dirname, 'save-burst.fixture.ts'), folder])
  let answered = -1
  for await (const line of createInterface({ input: child.stdout })) {
    answered = Number(line)
    if (answered === 300) child.kill('SIGKILL')
  }
  const encryption = createKeychain()
  encryption.locked = true
  const { history } = createPersistence({ folder, encryption, clock })
  expect(answered).toBeGreaterThanOrEqual(300)
  for (let i = 0; i <= answered; i++) expect(history.getHistoryRecord(`take-${i}`)).not.toBeNull()
}, 30_000)

test('closing twice, using it again and emptying it all work', () => {
  const folder = temporaryFolder()
  const { history, database } = createPersistence({ folder, encryption: createKeychain(), clock })
  history.saveHistoryRecord(takeAt('2025-01-01T00:00:00.000Z'))
  database.closeAppDatabase()
  database.closeAppDatabase()
  expect(history.listHistoryRecords()).toHaveLength(1)
  database.resetAppDatabase()
  expect(history.listHistoryRecords()).toEqual([])
})
