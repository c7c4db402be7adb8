// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { Blob as StorableBlob } from 'node:buffer'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { RescueImportInput } from '../../../main/ipc/schemas'
import { playCore } from '../../page.fixture'
import { saveSonioxRescueRecording } from './client'
import { createRescueStoreGate } from './gate'
import { listLegacyRecordings, SONIOX_RESCUE_DB_NAME, SONIOX_RESCUE_STORE } from './legacy-database'
import { clearAllSonioxRescueRecordings, migrateSonioxRescueRecordingsToMainStore } from './migration'
import { isSonioxRescueRecordingSilent, pcmToWavBlob, type SonioxRescueRecording } from './recording'
import {
  pickProcessedText,
  pickToneLabel,
  pickTranscribedText,
  transcribeAndProcessEverydayRescueRecording,
  transcribeAndProcessStoredSonioxRescueRecording,
} from './recovery'

/**
 * One set of mocks serves the whole file, so calls add up from test to test until something clears
 * them.
 */
const store = {
  save: vi.fn(),
  clear: vi.fn(async () => {}),
  importRecording: vi.fn(async (_: RescueImportInput) => ({ stored: true })),
  purgeLegacyIndexedDb: vi.fn(async () => {}),
}

beforeEach(() => playCore({ rescueStore: store }))

/**
 * The loudest sample is negative, so silence has to be judged by distance from zero and not by the
 * highest value.
 */
const sound = (peak: number) => pcmToWavBlob(Int16Array.of(0, -peak, 3), 16_000)
/**
 * The spaces round the take's id are there on purpose: the import and the file name are both
 * expected to drop them.
 */
const recording = (more: Partial<SonioxRescueRecording> = {}): SonioxRescueRecording => ({
  id: 'r1',
  transcriptionUid: ' take ',
  createdAt: '2026-01-01T10:00:00Z',
  updatedAt: '2026-01-01T10:00:00Z',
  reason: 'frontend_error',
  sttSource: 'soniox',
  mimeType: 'audio/wav',
  sampleRate: 16_000,
  transcriptSnapshot: '',
  audioBlob: sound(9000),
  ...more,
})

it('keeps the sound at its full scale, and nothing of a take without sound', async () => {
  store.save.mockResolvedValue(null)
  expect(await saveSonioxRescueRecording({ audio: new Float32Array(), reason: 'frontend_error' })).toBeNull()
  expect(store.save).not.toHaveBeenCalled()
  // The third sample lies outside the range and has to come out like a full 1.
  await saveSonioxRescueRecording({ audio: Float32Array.of(1, -1, 2), reason: 'frontend_error' })
  expect([...store.save.mock.calls[0]![0].audio]).toEqual([32_767, -32_768, 32_767])
})

// Of a full scale of 32768, 327 is just under one hundredth (0.00998) and 328 just over it
// (0.01001), so the pair pins the limit from both sides.
it.each([
  [327, true],
  [328, false],
])('takes a peak of %i for silence: %s', async (peak, silent) => {
  expect(await isSonioxRescueRecordingSilent({ audioBlob: sound(peak) })).toBe(silent)
})

describe('recordings of earlier versions', () => {
  beforeEach(async () => {
    // Besides removing the rows of the test before, this wipe opens the database and so creates
    // its store. The plain `open` below has no upgrade handler and relies on that.
    await clearAllSonioxRescueRecordings()
    // The wipe above has called `clear` and `purgeLegacyIndexedDb` itself, so the counts start
    // again only after it.
    vi.clearAllMocks()
    const request = indexedDB.open(SONIOX_RESCUE_DB_NAME, 1)
    const database = await new Promise<IDBDatabase>((done) => {
      request.onsuccess = () => done(request.result)
    })
    // IndexedDB keeps a structured clone of a row. The sound is therefore copied into Node's own
    // Blob, which can be cloned and read again afterwards.
    const audioBlob = new StorableBlob([await sound(9000).arrayBuffer()]) as Blob
    const transaction = database.transaction(SONIOX_RESCUE_STORE, 'readwrite')
    for (const id of ['a', 'b', 'c'])
      transaction.objectStore(SONIOX_RESCUE_STORE).put(recording({ id, audioBlob }))
    // The handler is set in the same turn as the `put` calls, so the transaction can't complete
    // before anybody listens.
    await new Promise((done) => {
      transaction.oncomplete = done
    })
    database.close()
  })

  it('move to the core, and stay where the core has no place for them', async () => {
    store.importRecording.mockImplementation(async ({ id }) => ({ stored: id !== 'b' }))
    // Both calls share one run of the gate, which makes three imports and not six.
    await Promise.all([
      migrateSonioxRescueRecordingsToMainStore(),
      migrateSonioxRescueRecordingsToMainStore(),
    ])
    expect(store.importRecording).toHaveBeenCalledTimes(3)
    expect(store.importRecording.mock.calls[0]![0]).toMatchObject({
      transcriptionUid: 'take',
      sampleRate: 16_000,
    })
    // Only `b` was refused, so one row counts as kept and the old database must not be purged yet.
    expect((await listLegacyRecordings()).map(({ id }) => id)).toEqual(['b'])
    expect(store.purgeLegacyIndexedDb).not.toHaveBeenCalled()

    store.importRecording.mockResolvedValue({ stored: true })
    // The gate forgets a run once it has ended, so this call starts a new one. It finds only `b`,
    // keeps nothing back and may purge.
    await migrateSonioxRescueRecordingsToMainStore()
    expect(store.purgeLegacyIndexedDb).toHaveBeenCalledTimes(1)
  })

  it('do not outlive a wipe, even when the core can not wipe its own', async () => {
    // Only the next call of `clear` fails. The old rows must be gone all the same, and the core's
    // error must still reach the caller.
    store.clear.mockRejectedValueOnce(new Error('locked'))
    await expect(clearAllSonioxRescueRecordings()).rejects.toThrow('locked')
    expect(await listLegacyRecordings()).toEqual([])
  })
})

it('stops moving recordings before it wipes them', async () => {
  const steps: string[] = []
  // This does nothing until the move has started; then it becomes the switch that lets the move go
  // on.
  let next = () => {}
  const gate = createRescueStoreGate({
    async migrate(isCancelled) {
      await new Promise<void>((done) => {
        next = done
      })
      steps.push(isCancelled() ? 'stopped' : 'moved')
    },
    wipe: async () => void steps.push('wiped'),
  })
  const migrated = gate.migrate()
  // The gate awaits the last wipe before it calls `migrate`, even when there is none. This one
  // turn lets it get there and set `next`. Without it, `next()` would call the empty function and
  // the move would never end.
  await Promise.resolve()
  // The wipe raises the epoch at once but waits for the running move, which therefore finds itself
  // cancelled as soon as it goes on.
  const wiped = gate.wipe()
  next()
  await Promise.all([migrated, wiped])
  expect(steps).toEqual(['stopped', 'wiped'])
})

it('moves recordings that are asked for between two wipes after both', async () => {
  const steps: string[] = []
  const gate = createRescueStoreGate({
    migrate: async () => void steps.push('moved'),
    wipe: async () => void steps.push('wiped'),
  })
  // The second wipe waits for the first, and the move for the wipe that was asked for last.
  // Neither wipe waits for the move, since none was running when they were called; otherwise they
  // would wait for each other.
  await Promise.all([gate.wipe(), gate.wipe(), gate.migrate()])
  expect(steps).toEqual(['wiped', 'wiped', 'moved'])
})

describe('a second try', () => {
  // The address ends in a slash, the app name is blank and the package id has spaces, so each
  // tidying step has something to do.
  const args = { backendBaseUrl: 'http://backend/', record: recording(), appName: ' ', packageId: ' notes ' }

  it('sends the sound of a Pro take', async () => {
    let form = new FormData()
    const apiFetch = async (_: string | URL, init?: { body?: unknown }) => {
      form = init?.body as FormData
      return Response.json({ data: { text: 'hello', cleanedTranscript: 'Hello.', tone: ' Formal ' } })
    }
    const result = await transcribeAndProcessStoredSonioxRescueRecording({ ...args, apiFetch })
    expect(result).toEqual({ originalText: 'hello', processedText: 'Hello.', toneLabel: 'Formal' })
    // Details without a value are left out of the form. The take's id is missing too, because it
    // is read from the arguments and not from the record, where it only names the file.
    expect([...form.keys()]).toEqual(['audio', 'sttSource', 'appName', 'packageId'])
    expect((form.get('audio') as File).name).toBe('take.wav')
    expect([form.get('appName'), form.get('packageId')]).toEqual(['Unknown', 'notes'])
  })

  it('takes an answer without a text for none, and not for silence', async () => {
    // Neither the answer nor its `data` has a text field. An empty text would have passed as a
    // recording without words.
    const apiFetch = async () => Response.json({})
    const recovery = transcribeAndProcessStoredSonioxRescueRecording({ ...args, apiFetch })
    await expect(recovery).rejects.toThrow('unreadable answer')
  })

  it('sends only the words of a Basic take, and nothing of silence', async () => {
    const apiFetch = vi.fn(async () => new Response('x'.repeat(1000), { status: 502 }))
    const say = (text: string) =>
      transcribeAndProcessEverydayRescueRecording({
        ...args,
        apiFetch,
        transcribeAudioLocally: async () => ({ text }),
      })
    // The marker is cleaned away to an empty text, so the function returns before it sends
    // anything.
    expect(await say(' [BLANK_AUDIO] ')).toMatchObject({ originalText: '', toneLabel: 'Original' })
    expect(apiFetch).not.toHaveBeenCalled()
    // The body has 1000 characters and the message may quote 280. The pattern is anchored at both
    // ends, so a longer quote would fail.
    await expect(say('hello')).rejects.toThrow(/^Recovery processing failed: HTTP 502 \(x{280}\)$/)
  })

  // In the first row the empty `text` wins over `transcript`, because only null and undefined are
  // passed over. In the second, `cleanedTranscript` serves as both texts, and the blank tone falls
  // back to the default label.
  it.each([
    [{ data: { text: '', transcript: 'hello' } }, '', '', 'Processed'],
    [{ cleanedTranscript: 'Hi.', tone: ' ' }, 'Hi.', 'Hi.', 'Processed'],
    [['no record'], '', '', 'Processed'],
  ])('reads %j', (answer, transcribed, processed, tone) => {
    expect(pickTranscribedText(answer)).toBe(transcribed)
    expect(pickProcessedText(answer)).toBe(processed)
    expect(pickToneLabel(answer)).toBe(tone)
  })
})
