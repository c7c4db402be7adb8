/*
 * Drives `recognizeOnDevice` over the real `MacosSpeechService` with a played program beneath it,
 * so a take is checked from sound in to commands out, and from events back to the result. Every
 * test begins with a take whose program is spawned but not yet ready. The list of programs is
 * replaced by each `begin`, so index 0 is the current take's program.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { Recognizer } from '../recognizer'
import { type PlayedProgram, playPrograms } from './program.fixture'
import { recognizeOnDevice } from './recognizer'
import { MacosSpeechService } from './streaming'

let programs: PlayedProgram[]
let take: Recognizer
const transcripts: unknown[] = []

beforeEach(async () => {
  // Only the timeouts are faked: `settle` and `say` wait with `setImmediate`, which would hang if
  // it were faked as well.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await begin()
  return () => vi.useRealTimers()
})

async function begin(): Promise<void> {
  const played = playPrograms()
  programs = played.programs
  transcripts.length = 0
  take = recognizeOnDevice(new MacosSpeechService({ available: true, spawn: played.spawn }), {
    onTranscript: (transcript) => void transcripts.push(transcript),
    onRefused() {},
  })
  await settle()
}

const program = () => programs[0]!
const settle = () => new Promise((next) => setImmediate(next))
const finish = () => take.finish({ isSilent: false })

const words = { final: 'confirmed words', interim: 'and a', combined: 'confirmed words and a' }

async function speak(): Promise<void> {
  await program().say({ type: 'ready' })
  take.hear(new Int16Array(160))
  await program().say({ type: 'update', ...words })
}

it('hands on sound and text, also from before the program was ready', async () => {
  take.hear(new Int16Array(160))
  expect(program().types()).toEqual(['start-stream'])
  await speak()
  expect(transcripts).toEqual([words])
  const finished = finish()
  await settle()
  await program().say({ type: 'stopped', text: ' confirmed words and all ' })
  expect(await finished).toEqual({ text: 'confirmed words and all', incomplete: false, error: null })
  expect(program().types()).toEqual(['start-stream', 'append-audio', 'append-audio', 'stop-stream'])
  expect(program().killed).toBe(true)
})

it('waits for a program that comes up after the end of the take', async () => {
  take.hear(new Int16Array(160))
  // The program is not ready here, so `finish` has to hold back the stop command until the
  // buffered sound has gone out.
  const finished = finish()
  await program().say({ type: 'ready' })
  await settle()
  expect(program().types()).toEqual(['start-stream', 'append-audio', 'stop-stream'])
  await program().say({ type: 'stopped', text: 'late' })
  expect(await finished).toMatchObject({ text: 'late', incomplete: false })
})

it.each([
  ['Out of memory', () => program().say({ type: 'error', message: 'Out of memory' })],
  ['stopped unexpectedly', () => program().emit('exit', null, 'SIGSEGV')],
])(
  'gives what was heard when the program fails at the end, and no mere beginning: %s',
  async (message, fail) => {
    const error = expect.stringContaining(message)
    await speak()
    // With the stop under way, the failure answers that stop with all words heard, the unconfirmed
    // "and a" included.
    const finished = finish()
    await settle()
    await fail()
    expect(await finished).toEqual({ text: 'confirmed words and a', incomplete: true, error })

    await begin()
    await speak()
    // No stop is waiting now, so the failure comes as a stream error; the words cover only the
    // beginning, and the text stays empty.
    await fail()
    // Who speaks on is still recorded.
    take.hear(new Int16Array(160))
    expect(await finish()).toEqual({ text: '', incomplete: true, error })
  },
)

it.each([
  ['exited before ready (code=1, signal=null)', () => program().emit('exit', 1, null)],
  ['failed to start (ENOENT).', () => program().emit('error', { code: 'ENOENT' })],
])('says why when the program never comes up: %s', async (reason, fail) => {
  // In the second row there is no exit to describe, so the message names the error code instead.
  fail()
  expect(await finish()).toEqual({ text: '', incomplete: true, error: `Apple Speech helper ${reason}` })
})

it('ends the program of a take that is given up', async () => {
  await speak()
  take.abandon()
  expect(program().killed).toBe(true)
})
