/*
 * Checks whole takes of `AppleSpeechSession` through the real `MacosSpeechService`, with a played
 * program and a mocked microphone at the ends. `record` brings a session to running with 160
 * samples and one update; `stop` takes it to the point where the program owes its last words. The
 * tests then choose how the program or the microphone behaves, and read the text, the state and
 * the captured sound.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../../shared/clock'
import { type PlayedProgram, playPrograms } from './program.fixture'
import { AppleSpeechSession } from './session'
import { MacosSpeechService } from './streaming'

let programs: PlayedProgram[]
let session: AppleSpeechSession
const mic = { open: vi.fn(async () => {}), close: vi.fn() }

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  mic.close.mockClear()
  // Also drops the rejection that one test sets, which would otherwise fail the starts after it.
  mic.open.mockReset().mockResolvedValue()
  const played = playPrograms()
  programs = played.programs
  session = new AppleSpeechSession({
    mic,
    onChange: () => {},
    speech: new MacosSpeechService({ available: true, spawn: played.spawn }),
    clock: createRuntimeClock(),
  })
  return () => vi.useRealTimers()
})

/**
 * Every take spawns a program of its own, so the current one is the last.
 */
const program = () => programs.at(-1)!
const settle = () => new Promise((next) => setImmediate(next))

async function record(): Promise<void> {
  const started = session.start()
  await settle()
  await program().say({ type: 'ready' })
  await started
  expect(session.getState().status).toBe('recording')
  session.pushAudio(new Int16Array(160).fill(16_384))
  const words = { final: 'confirmed words', interim: 'and a', combined: 'confirmed words and a' }
  await program().say({ type: 'update', ...words })
}

/** The program has been asked for its last words, and has not answered yet. */
async function stop(): Promise<{ text: Promise<string> }> {
  const text = session.stop()
  // Capture is still open during the drain, so these 16 samples join the 160 from `record`, which
  // makes 176.
  session.pushAudio(new Int16Array(16))
  // Runs out the 100 ms drain, after which the session sends the stop command.
  await vi.advanceTimersByTimeAsync(100)
  await settle()
  expect(program().types().at(-1)).toBe('stop-stream')
  // Wrapped in an object, because an async function would wait for a bare promise, and this one
  // settles only after the program has answered.
  return { text }
}

it('hands on sound and text', async () => {
  await record()
  expect(session.getState().transcriptCombined).toBe('confirmed words and a')
  const { text } = await stop()
  await program().say({ type: 'stopped', text: ' confirmed words and all ' })
  expect(await text).toBe('confirmed words and all')
  expect(session.getState()).toMatchObject({ status: 'idle', error: null, transcriptInterim: '' })
  expect(session.lastStopIncomplete()).toBe(false)
  // The last sound, still on its way at the stop, is part of the take.
  expect(session.getCapturedAudio()).toHaveLength(176)
  expect(program().types()).toEqual(['start-stream', 'append-audio', 'append-audio', 'stop-stream'])
  expect(program().killed).toBe(true)
})

it('takes silence for the words so far', async () => {
  await record()
  const { text } = await stop()
  await program().say({ type: 'error', message: 'No speech detected' })
  // The silence message counts as a normal end: the confirmed words stay, the unconfirmed "and a"
  // is dropped.
  expect(await text).toBe('confirmed words')
  expect(session.getState().error).toBeNull()
})

describe('a stop that goes wrong still gives the words and the sound', () => {
  it.each([
    ['Out of memory', () => program().say({ type: 'error', message: 'Out of memory' })],
    ['stopped unexpectedly', () => program().emit('exit', null, 'SIGSEGV')],
    ['did not finish in time', () => vi.advanceTimersByTimeAsync(15_000)],
  ])('%s', async (error, act) => {
    await record()
    const { text } = await stop()
    await act()
    // A failed stop gives the combined words, not just the confirmed ones, since no better text
    // will come.
    expect(await text).toBe('confirmed words and a')
    expect(session.lastStopIncomplete()).toBe(true)
    expect(session.getState()).toMatchObject({ status: 'idle', error: expect.stringContaining(error) })
    expect(session.getCapturedAudio()).toHaveLength(176)
  })
})

it.each([
  ['Apple Speech stopped unexpectedly (code=1, signal=null).', () => program().emit('exit', 1, null)],
  ['The microphone is gone', () => session.failCapture('The microphone is gone')],
])('keeps a take that dies for a rescue: %s', async (error, breakIt) => {
  await record()
  breakIt()
  expect(session.getState()).toMatchObject({
    status: 'idle',
    error,
    rescue: { reason: 'frontend_error', transcriptSnapshot: 'confirmed words and a' },
    transcriptCombined: '',
  })
  expect(session.getCapturedAudio()).toHaveLength(160)
  expect(mic.close).toHaveBeenCalledTimes(1)
  // The take is already over, so this stop returns the snapshot kept for the rescue.
  expect(await session.stop()).toBe('confirmed words and a')
  expect(session.lastStopIncomplete()).toBe(true)

  // The key may also have been released just before.
  await record()
  const text = session.stop()
  // Breaks within the 100 ms drain, where capture is still on; the waiting stop then finds the
  // take ended and gives the snapshot.
  breakIt()
  await vi.advanceTimersByTimeAsync(100)
  expect(await text).toBe('confirmed words and a')
  await record()
  expect(session.getState()).toMatchObject({ error: null, rescue: null })
})

it.each([
  ['Apple Speech helper exited before ready (code=1, signal=null)', () => program().emit('exit', 1, null)],
  ['spawn ENOENT', () => program().emit('error', new Error('spawn ENOENT'))],
  [
    'Apple Speech did not start. Check Speech Recognition access in System Settings → Privacy & Security.',
    () => vi.advanceTimersByTime(10_000),
  ],
  ['Apple Speech stream cancelled.', () => session.stop()],
])('a start fails with: %s', async (error, act) => {
  const started = session.start()
  await settle()
  // Nothing has said `ready`, so the start is still waiting when this happens. Advancing by 10 s
  // reaches the ready timeout.
  await act()
  await started
  expect(session.getState()).toMatchObject({ status: 'idle', error })
  expect(program().killed).toBe(true)
})

it('lets a take begin right after one that was only a tap', async () => {
  void session.start()
  // No awaits between the three calls: the stop must set the status to idle at once, or the second
  // start would be ignored.
  void session.stop()
  void session.start()
  await settle()
  expect(session.getState()).toMatchObject({ status: 'starting', error: null })
})

it('says why there is no microphone', async () => {
  mic.open.mockRejectedValue(new Error('No microphone device was found.'))
  const started = session.start()
  await settle()
  // The microphone has failed already, but the session reports it only after the stream is ready.
  await program().say({ type: 'ready' })
  await started
  expect(session.getState()).toMatchObject({ status: 'idle', error: 'No microphone device was found.' })
  expect(program().killed).toBe(true)
})

it('hears what was said before the program was ready', async () => {
  void session.start()
  session.pushAudio(new Int16Array(160))
  session.pushAudio(new Int16Array(160))
  await settle()
  expect(program().types()).toEqual(['start-stream'])
  await program().say({ type: 'ready' })
  await settle()
  expect(program().types()).toEqual(['start-stream', 'append-audio', 'append-audio'])
})

it('forgets a cancelled take', async () => {
  await record()
  const late = program()
  await session.cancel()
  // The old program still talks after the cancel; its update must not reach the state.
  await late.say({ type: 'update', final: 'late' })
  expect(session.getState()).toMatchObject({ status: 'idle', error: null, transcriptCombined: '' })
  expect(late.types().at(-1)).toBe('cancel-stream')
})
