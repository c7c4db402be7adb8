/*
 * Checks the one-shot speech questions against played programs instead of real processes. Each
 * test asks first, which starts a program at once, then lets `programs[0]` speak, exit or run out
 * of time, and awaits the answer last.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createOneShotSpeech } from './one-shot'
import { type PlayedProgram, playPrograms } from './program.fixture'

let programs: PlayedProgram[]
let speech: ReturnType<typeof createOneShotSpeech>

beforeEach(() => {
  // Only these two timers are faked, so long limits pass at once while promises settle as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const played = playPrograms()
  programs = played.programs
  speech = createOneShotSpeech({ available: true, spawn: played.spawn })
  // Vitest runs a function returned from `beforeEach` as cleanup after the test.
  return () => vi.useRealTimers()
})

// `authorized` is not among the known statuses, so it becomes `unknown`, just like an exit, an
// error or ten seconds of silence.
it.each([
  ['denied', (program: PlayedProgram) => program.say({ type: 'permission-status', message: 'denied' })],
  ['unknown', (program: PlayedProgram) => program.say({ type: 'permission-status', message: 'authorized' })],
  ['unknown', (program: PlayedProgram) => program.emit('exit', 1, null)],
  ['unknown', (program: PlayedProgram) => program.emit('error', new Error('ENOENT'))],
  ['unknown', () => vi.advanceTimersByTime(10_000)],
])('tells the permission: %s', async (status, act) => {
  const answer = speech.checkSpeechAuthorization({ prompt: false })
  await act(programs[0]!)
  expect(await answer).toBe(status)
  expect(programs[0]).toMatchObject({ killed: true, commands: [{ type: 'check-permission' }] })
})

it('gives the user time to answer', async () => {
  const answer = speech.checkSpeechAuthorization({ prompt: true })
  // Just under the 300,000 ms limit for a prompt, and far past the 10,000 ms of a plain check.
  vi.advanceTimersByTime(299_000)
  await programs[0]?.say({ type: 'permission-status', message: 'granted' })
  expect(await answer).toBe('granted')
})

/**
 * Makes two full pieces of 8192 samples and a rest of 3616.
 */
const recording = new Float32Array(20_000).fill(0.5)

it('sends a recording in pieces and returns its whole text', async () => {
  const text = speech.transcribeAudioWithAppleSpeech(recording)
  const program = programs[0]!
  // The second `ready` must not send the recording again.
  await program.say({ type: 'ready' }, { type: 'ready' })
  expect(program.types()).toEqual([
    'start-stream',
    'append-audio',
    'append-audio',
    'append-audio',
    'stop-stream',
  ])
  const sizes = program.commands.map((each) =>
    'audioBase64' in each ? Buffer.from(each.audioBase64, 'base64').length / 4 : 0,
  )
  expect(sizes).toEqual([0, 8192, 8192, 3616, 0])
  // An empty `final` must not wipe the text confirmed before it.
  await program.say({ type: 'update', final: 'one two' }, { type: 'update', final: '' }, { type: 'stopped' })
  expect(await text).toBe('one two')
  expect(program.killed).toBe(true)
  // Empty audio is answered without a program, so the count below stays at one.
  expect(await speech.transcribeAudioWithAppleSpeech(new Float32Array())).toBe('')
  expect(programs).toHaveLength(1)
})

it('takes silence for an empty text', async () => {
  const text = speech.transcribeAudioWithAppleSpeech(recording)
  await programs[0]?.say({ type: 'error', message: 'No speech detected' })
  expect(await text).toBe('')
})

it.each([
  ['did not finish in time', () => vi.advanceTimersByTime(30_000)],
  ['stopped unexpectedly (code=0, signal=null)', (program: PlayedProgram) => program.emit('exit', 0, null)],
  ['Apple Speech failed.', (program: PlayedProgram) => program.say({ type: 'error' })],
])('never passes half a text off as the whole: %s', async (message, act) => {
  const text = speech.transcribeAudioWithAppleSpeech(recording)
  // Attached before the failure is triggered, so the rejection already has a handler when it
  // comes.
  const failure = expect(text).rejects.toThrow(message)
  await programs[0]?.say({ type: 'update', final: 'only the beginning' })
  await act(programs[0]!)
  await failure
})

// The permission check resolves here, while the transcription rejects, so its caller can't mistake
// this for an empty text.
it('starts nothing where speech is not recognised', async () => {
  const { spawn } = playPrograms()
  const off = createOneShotSpeech({ available: false, spawn })
  expect(await off.checkSpeechAuthorization({ prompt: true })).toBe('unknown')
  await expect(off.transcribeAudioWithAppleSpeech(recording)).rejects.toThrow('available on macOS only')
})
