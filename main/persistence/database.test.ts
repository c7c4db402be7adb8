import { spawn } from 'node:child_process'
import {
  closeSync,
  copyFileSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  statSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { describe, expect, test, vi } from 'vitest'
import SqliteDatabase from '../../shared/sqlite'
import { createPersistence } from '.'
import { HOLDS_PLAIN_TEXT } from './schema'
import { createKeychain, takeAt, temporaryFolder } from './testing'

const clock = { now: () => Date.parse('2025-03-01T10:00:00.000Z') }
const uids = (records: { uid: string }[]) => records.map(({ uid }) => uid)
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

/** Its encryption goes on in small steps. */
const isGone = (folder: string, word: string) => expect.poll(() => holds(folder, word)).toBe(false)

describe('a database of an earlier version', () => {
  test('shows every row, and keeps no plain text in any file once it was open', async () => {
    const folder = temporaryFolder()
    writeOldDatabase(folder, 10)
    expect(holds(folder, 'rhubarb')).toBe(true)
    const { history, database } = createPersistence({ folder, encryption: createKeychain(), clock })

    const takes = history.listHistoryRecords()
    expect(takes).toHaveLength(8)
    expect(takes[0]!.rawTranscript).toContain('rhubarb 9')
    expect(takes[0]!.voiceCommandRaw).toBeNull()
    expect(history.countHistoryForUser('user_a')).toEqual({ total: 8, unsynced: 8 })
    const plainRows = database.prepare(`SELECT 1 FROM history WHERE ${HOLDS_PLAIN_TEXT}`)
    await expect.poll(() => plainRows.get()).toBeUndefined()
    expect(history.listHistoryRecords()).toEqual(takes)
    database.closeAppDatabase()
    expect(holds(folder, 'rhubarb')).toBe(false)
  })

  test('finds the rows that await their encryption by an index, also when it kept less encrypted', () => {
    const folder = temporaryFolder()
    const { database } = createPersistence({ folder, encryption: createKeychain(), clock })
    database.getDatabase().exec(`
      DROP INDEX history_plain_idx;
      CREATE INDEX history_plain_idx ON history (uid) WHERE substr(raw_transcript, 1, 7) <> 'enc:v1:'`)
    database.closeAppDatabase()
    const plan = database.prepare<{ detail: string }>(
      `EXPLAIN QUERY PLAN SELECT uid FROM history WHERE ${HOLDS_PLAIN_TEXT}`,
    )
    expect(plan.get()?.detail).toContain('history_plain_idx')
  })
})

test('text stored while the keychain is locked is encrypted as soon as it opens, and deleted text is gone', async () => {
  const folder = temporaryFolder()
  const encryption = createKeychain()
  encryption.locked = true
  const { history } = createPersistence({ folder, encryption, clock })
  for (let i = 0; i < 500; i++)
    history.saveHistoryRecord(takeAt('2025-01-01T00:00:00.000Z', { uid: `a${i}`, rawTranscript: 'rhubarb' }))
  history.saveHistoryRecord(takeAt('2025-01-01T00:00:00.000Z', { uid: 'b', rawTranscript: 'marzipan' }))
  history.deleteHistoryRecord('b')
  expect(history.getHistoryRecord('a0')?.rawTranscript).toBe('rhubarb')

  encryption.unlock()
  await isGone(folder, 'rhubarb')
  expect(holds(folder, 'marzipan')).toBe(false)
  expect(history.getHistoryRecord('a0')?.rawTranscript).toBe('rhubarb')
})

test.each(['clearHistoryRecords', 'resetAppDatabase'] as const)(
  'after "%s" no file holds a word of it, though the application goes on and there is no keychain',
  (clear) => {
    const folder = temporaryFolder()
    const encryption = createKeychain()
    encryption.locked = true
    const { history, database } = createPersistence({ folder, encryption, clock })
    history.saveHistoryRecord(takeAt('2025-01-01T00:00:00.000Z', { rawTranscript: 'rhubarb' }))
    expect(holds(folder, 'rhubarb')).toBe(true)
    const stores = { ...history, ...database }
    stores[clear]()
    expect(holds(folder, 'rhubarb')).toBe(false)
  },
)

test('a file that is no database any more is put aside, and takes are kept again', () => {
  const folder = temporaryFolder()
  writeFileSync(join(folder, 'app.sqlite'), 'damaged '.repeat(1000))
  const { history } = createPersistence({ folder, encryption: createKeychain(), clock })
  history.saveHistoryRecord(takeAt('2025-01-01T00:00:00.000Z'))
  expect(history.listHistoryRecords()).toHaveLength(1)
  expect(holds(folder, 'damaged damaged')).toBe(true)
})

test.each([
  ['in the middle', 0.5],
  ['at the end, where the next take goes', 1],
])('a damaged page %s costs the takes on it, and no later one', (_, place) => {
  const folder = temporaryFolder()
  const onSalvaged = vi.fn()
  const { history, database } = createPersistence({ folder, encryption: createKeychain(), clock, onSalvaged })
  const save = (i: number) =>
    history.saveHistoryRecord(takeAt(new Date(i * 1000).toISOString(), { uid: `take-${i}` }))
  for (let i = 0; i < 400; i++) save(i)
  const pages = database
    .prepare<{ page: number }>(
      "SELECT pageno AS page FROM dbstat WHERE name = 'history' AND pagetype = 'leaf'",
    )
    .all()
  database.closeAppDatabase()
  const { page } = pages[Math.ceil(pages.length * place) - 1]!
  damagePage(join(folder, 'app.sqlite'), page)

  save(400)
  const kept = history.listHistoryRecords()
  expect(kept[0]!.uid).toBe('take-400')
  expect(kept.length).toBeGreaterThan(380)
  expect(kept.length).toBeLessThan(401)
  expect(onSalvaged.mock.calls).toEqual([[expect.objectContaining({ lost: 401 - kept.length })]])
  expect(history.countHistoryForUser('user_a').total).toBe(kept.length)

  const aside = () => readdirSync(folder).filter((name) => name.includes('damaged'))
  expect(aside()).toHaveLength(1)
  history.clearHistoryRecords()
  expect(aside()).toEqual([])
})

test('a damaged index costs no take, and no copy of the file stays behind', () => {
  const folder = temporaryFolder()
  const onSalvaged = vi.fn()
  const { history, database } = createPersistence({ folder, encryption: createKeychain(), clock, onSalvaged })
  const save = (i: number) =>
    history.saveHistoryRecord(takeAt(new Date(i * 1000).toISOString(), { uid: `take-${i}` }))
  for (let i = 0; i < 400; i++) save(i)
  const index = "SELECT pageno AS page FROM dbstat WHERE name = 'history_app_name_idx' AND pagetype = 'leaf'"
  const pages = database.prepare<{ page: number }>(index).all()
  database.closeAppDatabase()
  for (const { page } of pages) damagePage(join(folder, 'app.sqlite'), page)

  save(400)
  expect(history.listHistoryRecords()).toHaveLength(401)
  expect(onSalvaged.mock.calls).toEqual([[{ takes: 400, lost: 0 }]])
  expect(readdirSync(folder).filter((name) => name.includes('damaged'))).toEqual([])
})

const PAGE = 4096
function damagePage(path: string, page: number): void {
  const file = openSync(path, 'r+')
  writeSync(file, Buffer.alloc(PAGE, 'damaged '), 0, PAGE, (page - 1) * PAGE)
  closeSync(file)
}

test.each<[string, number, (path: string) => void]>([
  // It ends within a page, and within a take.
  ['is cut short by a hundredth', 1, (path) => truncateSync(path, Math.floor(statSync(path).size * 0.99))],
  ['has lost the page that leads to all others', 0, (path) => damagePage(path, 2)],
  ['has lost its first page', 0, (path) => damagePage(path, 1)],
])('a file that %s costs only the takes that stood there', (_, lostPercent, damage) => {
  const folder = temporaryFolder()
  const onSalvaged = vi.fn()
  const { history, database } = createPersistence({ folder, encryption: createKeychain(), clock, onSalvaged })
  const COUNT = 3000
  database.transaction(() => {
    for (let i = 0; i < COUNT; i++)
      history.saveHistoryRecord(takeAt(new Date(i * 1000).toISOString(), { uid: `take-${i}` }))
  })
  history.deleteHistoryRecord('take-7')
  database.closeAppDatabase()
  damage(join(folder, 'app.sqlite'))

  const kept = history.listHistoryRecords()
  expect(kept.length).toBeGreaterThanOrEqual((COUNT - 1) * (1 - lostPercent / 100) - 10)
  expect(uids(kept)).not.toContain('take-7')
  expect(onSalvaged.mock.calls).toEqual([[expect.objectContaining({ takes: kept.length })]])
  expect(readdirSync(folder).filter((name) => name.includes('pages'))).toEqual([])
})

test('a history that can not be written to stays readable, and is written to again as soon as it can', () => {
  const folder = temporaryFolder()
  const onRefusedWrite = vi.fn()
  const { history, database } = createPersistence({
    folder,
    encryption: createKeychain(),
    clock,
    onRefusedWrite,
  })
  const first = takeAt('2025-01-01T00:00:00.000Z')
  history.saveHistoryRecord(first)
  database.closeAppDatabase()
  // Stands in the way of the log, as a full disk or a read-only folder does.
  const obstacle = join(folder, 'app.sqlite-wal')
  mkdirSync(obstacle)
  expect(uids(history.listHistoryRecords())).toEqual([first.uid])
  const second = takeAt('2025-01-02T00:00:00.000Z')
  expect(onRefusedWrite).not.toHaveBeenCalled()
  expect(() => history.saveHistoryRecord(second)).toThrow()
  expect(onRefusedWrite).toHaveBeenCalledOnce()
  rmdirSync(obstacle)
  history.saveHistoryRecord(second)
  expect(uids(history.listHistoryRecords())).toEqual([second.uid, first.uid])
  database.closeAppDatabase()
  expect(history.listHistoryRecords()).toHaveLength(2)

  database.closeAppDatabase()
  mkdirSync(obstacle)
  expect(history.listHistoryRecords()).toHaveLength(2)
  rmdirSync(obstacle)
  database.resetAppDatabase()
  expect(history.listHistoryRecords()).toEqual([])
  history.saveHistoryRecord(second)
  expect(uids(history.listHistoryRecords())).toEqual([second.uid])
})

test('what a crash has left in the log is there to be read, though nothing can be written', () => {
  const crashed = temporaryFolder()
  const encryption = createKeychain()
  const take = takeAt('2025-01-01T00:00:00.000Z')
  createPersistence({ folder: crashed, encryption, clock }).history.saveHistoryRecord(take)
  const folder = temporaryFolder()
  for (const name of ['app.sqlite', 'app.sqlite-wal']) copyFileSync(join(crashed, name), join(folder, name))
  mkdirSync(join(folder, 'app.sqlite-shm'))
  const { history } = createPersistence({ folder, encryption, clock })
  expect(uids(history.listHistoryRecords())).toEqual([take.uid])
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
