/*
 * Checks the functions that turn the speech service's frames into a transcript, and the helpers
 * for its address and warm-up. Nothing here opens a connection: messages are plain objects, and
 * the warm-up gets its own fetch and clock. The test of final words and guesses feeds each result
 * into the next call, so its steps depend on their order.
 */
import { expect, it } from 'vitest'
import { createConnectionWarmUp, speechEndpoints } from './endpoints'
import {
  applySonioxMessage,
  buildSonioxStartConfig,
  joinFinalAndInterim,
  parseSonioxMessage,
} from './protocol'

// A language only moves to the front of the three defaults. Nothing, a single letter or 'multi'
// leaves them as they are, and a region such as IN or BR is cut off.
it.each([
  ['multi', ['en', 'mr', 'hi']],
  ['', ['en', 'mr', 'hi']],
  ['x', ['en', 'mr', 'hi']],
  ['hi-IN', ['hi', 'en', 'mr']],
  [' pt_BR ', ['pt', 'en', 'mr', 'hi']],
])('language %j gives the hints %j', (language, hints) => {
  expect(buildSonioxStartConfig({ apiKey: 'k', model: 'm', language }).language_hints).toEqual(hints)
})

const final = (text: string) => ({ text, is_final: true })

it('adds final words and replaces guesses', () => {
  let transcript = { final: '', interim: '' }
  const apply = (message: object) => {
    const applied = applySonioxMessage(transcript, message)
    transcript = applied.transcript
    return applied
  }
  apply({ tokens: [final(' Hello'), { token: ' wor' }] })
  expect(transcript).toEqual({ final: 'Hello', interim: ' wor' })
  expect(joinFinalAndInterim(transcript)).toBe('Hello wor')
  expect(apply({ total_audio_proc_ms: 5 }).transcript).toEqual({ final: 'Hello', interim: ' wor' })

  // All tokens here are final, so the guess ' wor' gives way to nothing. '<end>' is kept out of
  // the text but confirms no end; that takes '<fin>' or finished.
  expect(apply({ tokens: [{ text: ' world', isFinal: true }, final('<end>')] }).finalizeConfirmed).toBe(false)
  expect(transcript).toEqual({ final: 'Hello world', interim: '' })
  expect(apply({ tokens: [final('<fin>')] }).finalizeConfirmed).toBe(true)
  expect(transcript.final).toBe('Hello world')
  expect(apply({ finished: true }).finalizeConfirmed).toBe(true)
})

it('skips tokens that make no sense, and hears the others', () => {
  const tokens = [null, 7, [], { text: 5, is_final: true }, {}, final('on'), final('<fin>')]
  expect(applySonioxMessage({ final: 'go ', interim: '' }, { tokens })).toEqual({
    transcript: { final: 'go on', interim: '' },
    error: null,
    finalizeConfirmed: true,
  })
  // Tokens that are no list bring no news, so the guess stays.
  expect(applySonioxMessage({ final: 'a', interim: ' b' }, { tokens: {} }).transcript.interim).toBe(' b')
})

it.each([
  [{ error_code: 503, error_message: ' ' }, 'Transcription error 503'],
  [{ error_code: 400, error_message: ' Bad key ' }, 'Bad key'],
  [{ error_code: 500, error_message: {} }, 'Transcription error 500'],
  [{ error_code: 399 }, null],
])('reads %j as the error %j', (message, error) => {
  expect(applySonioxMessage({ final: 'a', interim: '' }, message).error).toBe(error)
})

it.each(['no json', '[]', '1', 'null'])('ignores the frame %j', (frame) => {
  expect(parseSonioxMessage(frame)).toBeNull()
})

it('warms the connection at most every 20 seconds', () => {
  const endpoints = speechEndpoints('http://127.0.0.1:8000/')
  expect(endpoints.websocket).toBe('ws://127.0.0.1:8000/transcribe-websocket')
  const requests: unknown[] = []
  let now = 0
  const fetch = async (url: unknown) => {
    requests.push(url)
    throw new Error('offline')
  }
  const warm = createConnectionWarmUp(endpoints.warmUp, fetch, () => now)
  // The call at 19,000 comes less than 20,000 ms after the one at 0 and is dropped, while 21,000
  // passes. The first request failed, which must not keep the second from going out.
  for (now of [0, 19_000, 21_000]) warm()
  expect(requests).toEqual(['http://127.0.0.1:8000/', 'http://127.0.0.1:8000/'])
})
