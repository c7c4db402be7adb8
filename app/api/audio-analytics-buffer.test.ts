// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest'
import { AUDIO_ANALYTICS_BUFFER_KEY, createAudioAnalyticsBuffer } from './audio-analytics-buffer'

const note = (uid: number) => ({
  uid: String(uid),
  transcriptionID: 't',
  audioUrl: 'https://recordings.example/a.wav',
  rawText: 'um hello',
  processedText: [{ polishedText: 'Hello.', toneName: 'Email' }],
})
const stored = () => JSON.parse(localStorage.getItem(AUDIO_ANALYTICS_BUFFER_KEY) ?? 'null')

// The storage starts with 1252 entries: one note without processed text, one that is no record,
// and 1250 good ones.
beforeEach(() => {
  const broken = [{ ...note(-1), processedText: [] }, 'text']
  const notes = Array.from({ length: 1250 }, (_, uid) => note(uid))
  localStorage.setItem(AUDIO_ANALYTICS_BUFFER_KEY, JSON.stringify([...broken, ...notes]))
})

/**
 * Setting the transport starts the sending. The stubbed fetch answers without timers, so a single
 * timeout is enough to let all batches through.
 */
async function drain(status: number): Promise<number[]> {
  const sizes: number[] = []
  const buffer = createAudioAnalyticsBuffer()
  const apiFetch = async (_: string | URL, init?: { body?: unknown }) => {
    sizes.push(JSON.parse(String(init?.body)).records.length)
    return new Response(null, { status })
  }
  buffer.configureAudioAnalyticsTransport({ apiFetch, backendBaseUrl: 'http://backend/' })
  await new Promise((done) => setTimeout(done))
  return sizes
}

// 1250 notes leave 750, then 250, then none. The broken entries vanish as well, because only the
// valid ones are written back.
it('sends what earlier versions left, batch by batch', async () => {
  expect(await drain(200)).toEqual([500, 500, 250])
  expect(stored()).toEqual([])
})

it('keeps everything when the backend refuses it, until its user is gone', async () => {
  // The first refusal ends the run, and nothing is written, so even the two broken entries are
  // still stored.
  expect(await drain(500)).toEqual([500])
  expect(stored()).toHaveLength(1252)
  createAudioAnalyticsBuffer().forget()
  expect(stored()).toBeNull()
})
