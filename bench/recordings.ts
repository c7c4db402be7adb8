// What it costs to have a take on disk: each second while it is spoken, and all of it at its end. Against writing the
// same bytes without sealing them.

import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { appendFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createRescueStore } from '../main/persistence'
import { createKeychain } from '../main/persistence/testing-keychain'
import { mergeInt16Chunks } from '../shared/speech/samples'
import { median } from './quantile'
import type { BenchRow } from './row'

const RUNS = 31
const SAMPLES_PER_SECOND = 16_000
const CHUNK = 1600

export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-recordings-'))
  /** What the store does a second later; here it is done at once. */
  let nextWrite = (): void => {}
  let onWritten = (): void => {}
  const store = createRescueStore({
    directory: join(folder, 'rescue'),
    encryption: createKeychain(),
    clock: {
      now: Date.now,
      setTimeout(run) {
        nextWrite = run
        onWritten()
      },
    },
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

  async function timeOfEach(work: () => Promise<unknown>): Promise<number> {
    const times: number[] = []
    for (let run = 0; run < RUNS; run++) {
      const start = performance.now()
      await work()
      times.push(performance.now() - start)
    }
    return median(times)
  }

  async function whileSpoken(): Promise<BenchRow> {
    const second = new Int16Array(SAMPLES_PER_SECOND).fill(9000)
    const spoken = store.follow({
      transcriptionUid: 'spoken',
      sttSource: 'soniox',
      soundFrom: () => second,
    })
    const value = await timeOfEach(
      () =>
        new Promise<void>((done) => {
          onWritten = done
          nextWrite()
        }),
    )
    spoken.stop()
    const bare = await timeOfEach(() => appendFile(join(folder, 'pieces'), Buffer.from(second.buffer)))
    return {
      name: 'a second of a take, while it is spoken',
      value: `${value.toFixed(2)} ms`,
      bare: `${bare.toFixed(2)} ms`,
      ratio: value / bare,
    }
  }

  function atItsEnd(minutes: number): BenchRow {
    const chunks = Array.from({ length: (minutes * 60 * SAMPLES_PER_SECOND) / CHUNK }, () =>
      new Int16Array(CHUNK).fill(9000),
    )
    const copy = { reason: 'session_backup', transcriptionUid: 'take' } as const
    const value = timeOf(() => store.save({ ...copy, audio: mergeInt16Chunks(chunks) }))
    const bytes = Buffer.from(mergeInt16Chunks(chunks).buffer)
    const bare = timeOf(() => writeFileSync(join(folder, 'bare'), bytes))
    return {
      name: `a take of ${minutes} min, at its end`,
      value: `${value.toFixed(1)} ms`,
      bare: `${bare.toFixed(1)} ms`,
      ratio: value / bare,
    }
  }

  try {
    return [await whileSpoken(), atItsEnd(1), atItsEnd(10)]
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}
