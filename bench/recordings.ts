// What it costs to copy a take to disk while it is spoken, against writing the same bytes without sealing them.

import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createRescueStore } from '../main/persistence'
import { createKeychain } from '../main/persistence/testing-keychain'
import { mergeInt16Chunks } from '../shared/speech/samples'
import { median } from './quantile'
import type { BenchRow } from './row'

const RUNS = 31
const SAMPLES_PER_MINUTE = 16_000 * 60
const CHUNK = 1600

export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-recordings-'))
  const store = createRescueStore({
    directory: join(folder, 'rescue'),
    encryption: createKeychain(),
    clock: { now: Date.now, setTimeout },
    getUserUid: () => 'user_a',
    onChanged() {},
    onInFlightChanged() {},
    onUnreadableFiles() {},
  })

  function timeOf(work: () => void): number {
    const times = Array.from({ length: RUNS }, () => {
      const start = performance.now()
      work()
      return performance.now() - start
    })
    return median(times)
  }

  try {
    return [1, 10].map((minutes) => {
      const chunks = Array.from({ length: (minutes * SAMPLES_PER_MINUTE) / CHUNK }, () =>
        new Int16Array(CHUNK).fill(9000),
      )
      const copy = { reason: 'session_backup', transcriptionUid: 'take' } as const
      const value = timeOf(() => store.save({ ...copy, audio: mergeInt16Chunks(chunks) }))
      const bytes = Buffer.from(mergeInt16Chunks(chunks).buffer)
      const bare = timeOf(() => writeFileSync(join(folder, 'bare'), bytes))
      return {
        name: `copy of a take of ${minutes} min, made every 10 s`,
        value: `${value.toFixed(1)} ms`,
        bare: `${bare.toFixed(1)} ms`,
        ratio: value / bare,
      }
    })
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}
