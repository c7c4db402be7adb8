// What a long history costs. Reads are set against the same reads in a history of a thousand takes.

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { setTimeout as pause } from 'node:timers/promises'
import type { HistoryRecord } from '../main/ipc/schemas'
import { createPersistence, type Persistence } from '../main/persistence'
import { HOLDS_PLAIN_TEXT } from '../main/persistence/schema'
import { createKeychain } from '../main/persistence/testing-keychain'
import SqliteDatabase from '../shared/sqlite'
import { dictatedTake } from './dictated-take'
import { median } from './quantile'
import type { BenchRow } from './row'

const LONG = 100_000
const SHORT = 1000
const FIVE_YEARS_MS = 5 * 365 * 86_400_000

/** Both histories cover the same time. */
const take = (i: number, of = LONG): HistoryRecord => {
  const createdAt = new Date(Date.UTC(2020, 0, 1) + (i / of) * FIVE_YEARS_MS).toISOString()
  return {
    ...dictatedTake(`transcription-${i}`, createdAt),
    userId: i % 50 ? 'user_a' : 'local',
    synced: i % 50 !== 0,
  }
}

/** The median time in ms. */
function medianOf(runs: number, work: () => unknown): number {
  const times = Array.from({ length: runs }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return median(times)
}

const ms = (time: number) => `${time.toFixed(time < 1 ? 3 : 1)} ms`
const compared = (name: string, value: number, bare: number, aim?: number): BenchRow => ({
  name,
  value: ms(value),
  bare: ms(bare),
  ratio: value / bare,
  aim,
})

export async function run(): Promise<BenchRow[]> {
  const root = mkdtempSync(join(tmpdir(), 'bench-persistence-'))
  const keychain = createKeychain()

  function filled(takes: number): Persistence {
    const persistence = createPersistence({
      folder: mkdtempSync(join(root, 'history-')),
      encryption: keychain,
      clock: Date,
    })
    persistence.database.transaction(() => {
      for (let i = 0; i < takes; i++) persistence.history.saveHistoryRecord(take(i, takes))
    })
    return persistence
  }

  try {
    keychain.locked = true
    const long = filled(LONG)
    long.database.closeAppDatabase()
    keychain.locked = false
    const encrypting = await encryptingAll(long)
    const opening = medianOf(5, () => {
      long.database.closeAppDatabase()
      long.database.getDatabase()
    })
    const short = filled(SHORT)

    const reads: [string, (history: Persistence['history'], takes: number) => unknown][] = [
      ['first page of the history', (history) => history.listHistoryRecords({ limit: 20, skip: 0 })],
      [
        'page at nine tenths of the history',
        (history, takes) => history.listHistoryRecords({ limit: 20, skip: takes * 0.9 }),
      ],
      ['counts before signing out', (history) => history.countHistoryForUser('user_a')],
      ['pace by month', (history) => history.sumHistoryPaceByMonth()],
    ]
    return [
      saving(long, join(root, 'bare.sqlite')),
      ...reads.map(([name, read]) =>
        compared(
          `${name}, 100,000 takes against 1,000`,
          medianOf(31, () => read(long.history, LONG)),
          medianOf(31, () => read(short.history, SHORT)),
        ),
      ),
      { name: 'opening 100,000 takes', value: ms(opening) },
      encrypting,
    ]
  } finally {
    rmSync(root, { recursive: true, force: true })
  }
}

/** What a person would notice is the longest time in which the core does nothing else. */
async function encryptingAll({ database }: Persistence): Promise<BenchRow> {
  const start = performance.now()
  const held = monitorEventLoopDelay({ resolution: 1 })
  held.enable()
  // Counted from a turn of its own, as in the application.
  await pause(10)
  const isDone = () =>
    database.prepare(`SELECT 1 FROM history WHERE ${HOLDS_PLAIN_TEXT} LIMIT 1`).get() === undefined
  while (!isDone()) await pause(50)
  await pause(50)
  held.disable()
  const seconds = ((performance.now() - start) / 1000).toFixed(0)
  return {
    name: `core held at once by encrypting 100,000 takes, in ${seconds} s`,
    value: ms(held.max / 1e6),
    aim: 50,
  }
}

/** Sets a save against an insert of the same bytes into a table without any index but its key. */
function saving({ database, history }: Persistence, barePath: string): BenchRow {
  let next = LONG
  const value = medianOf(2000, () => history.saveHistoryRecord(take(next++)))

  const row = database
    .prepare<Record<string, unknown>>('SELECT * FROM history WHERE uid = ?')
    .get(take(0).uid)!
  const columns = Object.keys(row)
  const bare = new SqliteDatabase(barePath)
  bare.exec(`PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;
    CREATE TABLE history (${columns.join(', ')}, PRIMARY KEY (uid))`)
  const insert = bare.prepare(`INSERT INTO history VALUES (${columns.map((name) => `@${name}`).join(', ')})`)
  const bareValue = medianOf(2000, () => insert.run({ ...row, uid: `transcription-${next++}` }))
  bare.close()
  return compared('saving a take into 100,000, against a bare insert', value, bareValue)
}
