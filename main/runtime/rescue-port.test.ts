import { readdirSync, rmSync } from 'node:fs'
import { expect, test } from 'vitest'
import { createRescueStore } from '../persistence'
import { createKeychain, temporaryFolder } from '../persistence/testing'
import { toControllerRescueStore } from './rescue-port'

test('a take learns whether its recording was kept, and the file is there in the same turn', async () => {
  const directory = temporaryFolder()
  const store = createRescueStore({
    directory,
    encryption: createKeychain(),
    clock: { now: Date.now, setTimeout: () => {} },
    getUserUid: () => 'user_a',
    onChanged() {},
    onInFlightChanged() {},
    onUnreadableFiles() {},
  })
  const port = toControllerRescueStore(store, () => {})
  const audio = Int16Array.from({ length: 16_000 }, (_, i) => Math.round(Math.sin(i / 9) * 9000))
  const input = {
    audio,
    reason: 'session_backup' as const,
    sttSource: 'soniox' as const,
    transcriptSnapshot: '',
  }
  const saving = port.save(input)
  expect(readdirSync(directory).filter((name) => name.endsWith('.rec'))).toHaveLength(1)
  expect(await saving).toBe('saved')
  expect(await port.save({ ...input, audio: new Int16Array(16_000) })).toBe('nothing_to_save')
  // As on a full disk: the recording is in memory, and goes with the application.
  rmSync(directory, { recursive: true })
  expect(await port.save(input)).toBe('failed')
})
