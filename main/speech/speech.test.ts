// From the microphone's sound to text, with the real programs and the real local service.

import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { describe, expect, it, type TestContext, vi } from 'vitest'
import { createSpeechService, type SpeechFaults } from '../../services/speech/service'
import { speak } from '../../services/speech/speak'
import { mergeInt16Chunks } from '../../shared/speech/samples'
import { createPlayedSpeech } from './played-microphone.fixture'

// Spoken ahead: making the sound holds up all the takes that run beside it.
const SENTENCE = speak('we will meet in front of the museum at ten')
const TEXT = 'We will meet in front of the museum at ten.'
const THANKS = speak('thank you')
/** After it the words before are written down. */
const PAUSE = new Int16Array(16_000)

async function setUp({ onTestFinished, expect }: TestContext, faults: SpeechFaults = {}) {
  const server = createServer((_, response) => response.end())
  const service = createSpeechService({ server, acceptsKey: (key) => key === 'key', log: () => {} })
  service.setFaults(faults)
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  const folder = mkdtempSync(join(tmpdir(), 'speech-'))
  onTestFinished(() => {
    service.close()
    server.close()
    rmSync(folder, { recursive: true })
  })

  const apiFetch = vi.fn(async () => Response.json({ api_key: 'key' }))
  const speechUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const speech = createPlayedSpeech({ speechUrl, folder, apiFetch })
  const { engine } = speech
  const say = (sentence: Int16Array) => Promise.all([engine.start(), speech.play(sentence)])
  async function take(sentence: Int16Array) {
    await say(sentence)
    await speech.play(PAUSE, { inRealTime: false })
    // A stop has patience with a service that keeps up, which this one does only where the machine lets it.
    await expect.poll(() => engine.getState().transcriptCombined, { timeout: 50_000 }).not.toBe('')
    return engine.stop()
  }
  return { ...speech, service, apiFetch, folder, say, take }
}

describe.concurrent('a spoken sentence', () => {
  it('comes back as text in Pro, take after take, with one key', async (test) => {
    const { take, apiFetch, service } = await setUp(test)
    const first = await take(SENTENCE)
    expect(first.text).toBe(TEXT)
    expect(first.incomplete).toBe(false)
    expect(first.audio).toEqual(mergeInt16Chunks([SENTENCE, PAUSE]))
    expect((await take(THANKS)).text).toBe('Thank you.')
    expect(apiFetch).toHaveBeenCalledTimes(1)
    await test.expect.poll(() => service.openSockets()).toBe(0)
  })

  it('keeps the words from before the service answers', async (test) => {
    const { take } = await setUp(test, { handshakeDelayMs: 1000 })
    expect((await take(SENTENCE)).text).toBe(TEXT)
  })

  it('is given as understood when the service never confirms its end', async (test) => {
    const { text, incomplete } = await (await setUp(test, { neverConfirm: true })).take(SENTENCE)
    expect(text).toBe(TEXT)
    expect(incomplete).toBe(true)
  })

  it('is understood from its beginning when the connection breaks within it', async (test) => {
    const { say, take, service } = await setUp(test, { dropAfterMs: 1500 })
    await say(SENTENCE)
    service.setFaults({})
    expect((await take(PAUSE)).text).toBe(TEXT)
  })

  it('comes back as text in Basic without any service', async (test) => {
    const { take, applyTranscriptionMode, apiFetch } = await setUp(test)
    await applyTranscriptionMode('macos-speech')
    const { text, incomplete } = await take(SENTENCE)
    expect(text).toBe(TEXT)
    expect(incomplete).toBe(false)
    expect(apiFetch).not.toHaveBeenCalled()
  })
})
