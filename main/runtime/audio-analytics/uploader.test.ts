import { beforeEach, expect, test, vi } from 'vitest'
import type { HttpFetch, HttpRequest } from '../../../platform/http'
import { createRuntimeClock } from '../../../shared/clock'
import { createAudioAnalyticsUploader } from './uploader'

beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

const take = { transcriptionId: 'take-1', audio: Int16Array.of(1, 2), rawText: 'raw', processedText: [] }
const FILES = { url: 'https://bucket.store.example/put?sig=1', r2Url: 'https://audio.example/take-1.wav' }

function setUp(files: object = FILES, uploadHostSuffix = '.store.example') {
  const world = { user: 'user_a' as string | null, backendFails: false, duringPut: () => {} }
  const posted: { path: string; body: { records?: unknown[]; fileName?: string } }[] = []
  const put = vi.fn(async (_url: string, _init: HttpRequest) => {
    world.duringPut()
    return { ok: true }
  })
  const uploader = createAudioAnalyticsUploader({
    backend: {
      baseUrl: 'http://backend',
      apiFetch: async (url, init) => {
        posted.push({ path: new URL(url).pathname, body: JSON.parse(String(init?.body)) })
        const ok = !world.backendFails
        return { ok, status: ok ? 200 : 500, json: async () => ({ data: files }), text: async () => '' }
      },
    },
    getConsentingUser: () => world.user,
    fetch: put as unknown as HttpFetch,
    allowed: { uploadHostSuffix, contentHosts: ['audio.example'] },
    clock: createRuntimeClock(),
    log: vi.fn(),
  })
  const batches = () =>
    posted.filter(({ path }) => path === '/audio-analytics/').map(({ body }) => body.records)
  return { uploader, world, put, posted, batches }
}

test('a take is uploaded as a WAV file and reported with the next batch', async () => {
  const { uploader, put, batches, posted } = setUp()
  await uploader.upload(take)
  expect(posted[0]?.body).toEqual({ fileName: 'take-1.wav', contentType: 'audio/wav' })
  const [url, init] = put.mock.calls[0]!
  expect(url).toBe(FILES.url)
  expect(init).toMatchObject({ method: 'PUT' })
  expect(Buffer.from(init.body as Uint8Array).toString('latin1', 0, 4)).toBe('RIFF')

  uploader.start()
  await vi.advanceTimersByTimeAsync(60_000)
  uploader.stop()
  expect(batches()).toEqual([[expect.objectContaining({ transcriptionID: 'take-1', audioUrl: FILES.r2Url })]])
  expect(uploader.queuedCount()).toBe(0)
})

test.each([
  ['an unprotected address', { ...FILES, url: 'http://bucket.store.example/put' }, '.store.example'],
  ['a foreign store', { ...FILES, url: 'https://store.example.evil/put' }, '.store.example'],
  ['a foreign public address', { ...FILES, r2Url: 'https://evil.example/a.wav' }, '.store.example'],
  ['any store while none is set', FILES, ''],
])('audio never goes to %s', async (_, files, suffix) => {
  const { uploader, put } = setUp(files, suffix)
  await uploader.upload(take)
  expect(put).not.toHaveBeenCalled()
  expect(uploader.queuedCount()).toBe(0)
})

test('without consent there is no request, and what was queued under it is dropped', async () => {
  const { uploader, world, posted, batches } = setUp()
  await uploader.upload(take)
  world.user = null
  const before = posted.length
  await uploader.upload(take)
  await uploader.flush()
  expect(posted).toHaveLength(before)
  world.user = 'user_a'
  await uploader.flush()
  expect(batches()).toEqual([])
})

test('a take of one user is never reported in the session of the next', async () => {
  const { uploader, world, batches } = setUp()
  await uploader.upload(take)
  world.duringPut = () => {
    world.user = 'user_b'
  }
  await uploader.upload(take)
  await uploader.flush()
  expect(batches()).toEqual([])
})

test('twenty records are sent at once; those of a failed batch go out with the next', async () => {
  const { uploader, world, batches } = setUp()
  for (let i = 0; i < 19; i++) await uploader.upload(take)
  expect(batches()).toHaveLength(0)
  await uploader.upload(take)
  expect(batches().map((records) => records?.length)).toEqual([20])
  await vi.advanceTimersByTimeAsync(0)
  await uploader.upload(take)
  world.backendFails = true
  await uploader.flush()
  expect(uploader.queuedCount()).toBe(1)
})
