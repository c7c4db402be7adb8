/*
 * Drives the dictation engine with a played microphone and played recognizers on a fake clock.
 * Sound goes in through the chunk listener that the engine registers, and each take it begins adds
 * a recognizer to `takes`, which counts what it hears and answers only when told to. The tests
 * then compare which take got which milliseconds, when the microphone is opened and closed, and
 * which patches a subscriber sees. The mode, the mocks and the lists are shared variables, set
 * anew before every test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../shared/clock'
import { QuotaExceededError } from '../../shared/speech/quota-error'
import type { DictationStatePatch, TranscriptionMode } from '../ipc/schemas'
import { NativeAudioCaptureError } from './capture/native-capture'
import { createDictationEngine, type DictationEngine } from './engine'
import type { Recognized, RecognizerEvents } from './recognizer'

/** A service that answers when the test says so. */
interface PlayedRecognizer {
  mode: TranscriptionMode
  events: RecognizerEvents
  heardMs(): number
  answer(result?: Partial<Recognized>): void
  isAbandoned: boolean
}

const LOUD = 20_000
const QUIET = 100

let mode: TranscriptionMode
let takes: PlayedRecognizer[]
let hear: (chunk: Uint8Array) => void
let interrupt: (error: NativeAudioCaptureError) => void
let capture: {
  start: ReturnType<typeof vi.fn<() => Promise<void>>>
  stop: ReturnType<typeof vi.fn<() => Promise<void>>>
}
let engine: DictationEngine
let patches: DictationStatePatch[]

function playRecognizer(mode: TranscriptionMode, events: RecognizerEvents) {
  let samples = 0
  // Does nothing until `finish` has been called: an answer given earlier is lost, so a test must
  // first let the engine get that far.
  let answer = (_: Recognized): void => {}
  const played: PlayedRecognizer = {
    mode,
    events,
    // At 16 samples a millisecond, 320 samples count as 20 ms.
    heardMs: () => samples / 16,
    answer: (result) => answer({ text: 'hello', incomplete: false, error: null, ...result }),
    isAbandoned: false,
  }
  takes.push(played)
  return {
    hear(sound: Int16Array) {
      samples += sound.length
    },
    finish: () =>
      new Promise<Recognized>((resolve) => {
        answer = resolve
      }),
    abandon() {
      played.isAbandoned = true
    },
  }
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 })
  mode = 'soniox'
  takes = []
  patches = []
  capture = { start: vi.fn(async () => {}), stop: vi.fn(async () => {}) }
  engine = createDictationEngine({
    capture: {
      ...capture,
      onChunk(listener) {
        hear = listener
        return () => {}
      },
      onInterrupted(listener) {
        interrupt = listener
        return () => {}
      },
    },
    getMode: () => mode,
    recognize: (mode, _, events) => playRecognizer(mode, events),
    prepare() {},
    log() {},
    clock: createRuntimeClock(),
  })
  engine.subscribe((patch) => patches.push(patch))
  return () => vi.useRealTimers()
})

const settle = () => vi.advanceTimersByTimeAsync(0)

/** Sound as it comes from the microphone, in real time. */
async function sound(ms: number, level = LOUD): Promise<void> {
  // The clock moves first and the chunk follows, as sound arrives after it was spoken.
  // `sound(500)` gives 25 chunks of 320 samples, 8000 in all.
  for (let at = 0; at < ms; at += 20) {
    await vi.advanceTimersByTimeAsync(20)
    hear(new Uint8Array(new Int16Array(320).fill(level).buffer))
  }
  await settle()
}

describe('a take', () => {
  it('ends with its release, however long its words take', async () => {
    const take = engine.begin()
    await sound(500)
    const stopped = take.stop()
    await sound(60)
    await sound(200, QUIET)
    // "My password is…", to somebody in the room.
    await sound(1000)
    // The word runs on to 560 ms and 200 ms of quiet follow, which makes 760; the loud second
    // after that is no longer part of the take.
    expect(capture.stop).toHaveBeenCalledTimes(1)
    // Up to there, with the silence before it.
    expect(takes[0]?.heardMs()).toBe(760)
    takes[0]?.answer()
    expect(await stopped).toMatchObject({ text: 'hello', incomplete: false })
    expect(take.getSound()).toHaveLength(Number(takes[0]?.heardMs()) * 16)
    expect(engine.getState()).toMatchObject({ status: 'idle', transcriptFinal: 'hello' })
  })

  it('is heard while the words of the one before are still to come', async () => {
    const first = engine.begin()
    await sound(500)
    const firstStopped = first.stop()
    await sound(60)
    // The key is down again while the last word still sounds: all sound from here on is the next take's.
    engine.prepare(null)
    await sound(200)
    mode = 'macos-speech'
    const second = engine.begin()
    await sound(300)
    // `prepare` draws the line at 560 ms: the first take ends there, and the second owns the 200
    // ms before its `begin` as well as the 300 after.
    expect(takes.map((take) => [take.mode, take.heardMs()])).toEqual([
      ['soniox', 560],
      ['macos-speech', 500],
    ])
    expect([capture.start.mock.calls.length, capture.stop.mock.calls.length]).toEqual([1, 0])
    takes[0]?.answer({ text: 'first' })
    expect((await firstStopped).text).toBe('first')
    expect(engine.getState().status).toBe('recording')
    second.cancel()
    expect(capture.stop).toHaveBeenCalledTimes(1)
  })

  it('does not begin with a tap in the last moment of another', async () => {
    const take = engine.begin()
    await sound(500)
    void take.stop()
    engine.prepare(null)
    await sound(1000)
    // The `prepare` at 500 ms cuts the first take off at once, but no `begin` follows it in time.
    // The 1000 ms after it belong to no take, and a later one starts from zero.
    expect(takes[0]?.heardMs()).toBe(500)
    expect(capture.stop).toHaveBeenCalledTimes(1)
    engine.begin()
    expect(takes[1]?.heardMs()).toBe(0)
  })

  it('does not begin with what was said between a tap and its own press', async () => {
    void engine.begin().stop()
    engine.prepare(null)
    await sound(500)
    // The second `prepare` throws away the 500 ms since the first, so the take begins with 400 and
    // not 900.
    engine.prepare(null)
    await sound(400)
    engine.begin()
    expect(takes[1]?.heardMs()).toBe(400)
  })

  it('leaves sound and words for a rescue when the microphone goes', async () => {
    const take = engine.begin()
    await sound(500)
    takes[0]?.events.onTranscript({ final: 'so far', interim: '', combined: 'so far' })
    // A failure before the release: the state turns to an error, the recognizer is abandoned, and
    // the 500 ms of sound, 8000 samples, stay readable.
    interrupt(new NativeAudioCaptureError('engine-failed', 'x'))
    expect(engine.getState()).toMatchObject({
      status: 'error',
      error: 'The microphone stopped during recording (engine-failed).',
      rescue: { reason: 'frontend_error', transcriptSnapshot: 'so far' },
    })
    expect(take.getSound()).toHaveLength(8000)
    expect(takes[0]?.isAbandoned).toBe(true)
    // The key may be released a moment later.
    expect(await take.stop()).toMatchObject({ text: 'so far', incomplete: true })
  })

  it('is whole when the microphone goes within its last word', async () => {
    const take = engine.begin()
    await sound(500)
    // Released before the microphone fails, so the take has its sound and must not be marked as
    // incomplete.
    const released = take.release()
    interrupt(new NativeAudioCaptureError('engine-failed', 'x'))
    await released
    const stopped = take.stop()
    // Lets the stop reach the recognizer's `finish`, without which the answer would go nowhere.
    await settle()
    takes[0]?.answer()
    expect(await stopped).toMatchObject({ text: 'hello', incomplete: false })
  })

  it('that the account cannot pay for ends at once, or says so at its end', async () => {
    const quota = { used: 3, limit: 3, plan: 'free', message: 'All used up', resetsAt: null }
    engine.begin()
    takes[0]?.events.onRefused(new QuotaExceededError(quota))
    expect(engine.getState()).toMatchObject({ status: 'error', error: 'All used up', quotaError: quota })
    const take = engine.begin()
    const stopped = take.stop()
    await vi.advanceTimersByTimeAsync(500)
    takes[1]?.events.onRefused(new QuotaExceededError(quota))
    takes[1]?.answer({ text: '', incomplete: true })
    expect(await stopped).toMatchObject({ incomplete: true })
    expect(take.getState()).toMatchObject({ status: 'idle', quotaError: quota })
  })
})

it('publishes only what changed: status at once, the rest at most every 33 ms', async () => {
  engine.begin()
  // `splice(0)` also empties the list, so each check sees only the patches since the last one.
  expect(patches.splice(0)).toEqual([engine.getState()])
  await settle()
  expect(patches.splice(0)).toEqual([{ status: 'recording' }])

  await vi.advanceTimersByTimeAsync(10)
  takes[0]?.events.onTranscript({ final: 'hi', interim: '', combined: 'hi' })
  hear(new Uint8Array(new Int16Array(256).fill(9000).buffer))
  // 10 + 22 = 32 ms after the status patch nothing may have come yet; one more makes 33, and the
  // text and the level arrive in a single patch.
  await vi.advanceTimersByTimeAsync(22)
  expect(patches).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(patches.splice(0)).toEqual([
    {
      transcriptFinal: 'hi',
      transcriptCombined: 'hi',
      lastVoiceAt: expect.any(Number),
      audioLevel: expect.any(Number),
      audioSamples: expect.any(Array),
    },
  ])
  await engine.cancel()
  expect(patches).toEqual([
    { status: 'idle', transcriptFinal: '', transcriptCombined: '', audioLevel: 0, audioSamples: [] },
  ])
})

it('begins the meter of each take anew', async () => {
  const levelAfter = async (loudness: number) => {
    engine.begin()
    await settle()
    hear(new Uint8Array(new Int16Array(256).fill(loudness).buffer))
    const { audioLevel } = engine.getState()
    await engine.cancel()
    return audioLevel
  }
  expect(await levelAfter(LOUD)).toBeGreaterThan(0)
  await vi.advanceTimersByTimeAsync(1000)
  // A silent take must read exactly 0, so nothing of the loud take before it may linger in the
  // meter.
  expect(await levelAfter(0)).toBe(0)
})

it.each([
  [new NativeAudioCaptureError('permission-denied', 'x'), 'Microphone permission was denied.'],
  [new NativeAudioCaptureError('no-input-device', 'x'), 'No microphone device was found.'],
  [
    new NativeAudioCaptureError('widget-unavailable', 'The native widget is not running'),
    'The native widget is not running',
  ],
  ['?', 'Failed to start recording.'],
])('says why the microphone stays closed', async (error, text) => {
  // Rejects one time only: the second `start` gets through, which shows that an error doesn't
  // block the next take.
  capture.start.mockRejectedValueOnce(error)
  await engine.start()
  // The first two codes have texts of their own, the widget error passes its message on, and a
  // value that is no error gives the general text.
  expect(engine.getState()).toMatchObject({ status: 'error', error: text })
  await engine.start()
  expect(engine.getState().status).toBe('recording')
})
