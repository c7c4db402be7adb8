/*
 * Drives the key cache with a clock set by hand and a backend that answers only when told to. Each
 * request adds a function to the answers, so their number shows how many requests went out, and
 * calling one settles that request. Every test gets a new cache, with the clock at 0.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createTemporaryKeys } from './temporary-key'

let now: number
let answers: ((reply: Response | Error) => void)[]
let fetchKey: (userUid?: string, refusedKey?: string) => ReturnType<ReturnType<typeof createTemporaryKeys>>

beforeEach(() => {
  now = 0
  answers = []
  const apiFetch = vi.fn(
    () =>
      new Promise<Response>((resolve, reject) => {
        answers.push((reply) => (reply instanceof Error ? reject(reply) : resolve(reply)))
      }),
  )
  const fetchSonioxTemporaryToken = createTemporaryKeys(() => now)
  fetchKey = (userUid, refusedKey) =>
    fetchSonioxTemporaryToken({ apiFetch, backendBaseUrl: 'http://backend', userUid, refusedKey })
})

const reply = (body: unknown, status = 200) => Response.json(body, { status })

it('shares a fresh request, and keeps the key as long as it may', async () => {
  const first = fetchKey()
  now = 1000
  const second = fetchKey()
  // The second call joined the first request after 1000 ms, but at 6000 ms that request is past
  // the 5000 ms limit for joining.
  now = 6000
  const third = fetchKey()
  expect(answers).toHaveLength(2)
  answers[0]?.(reply({ api_key: ' a ' }))
  answers[1]?.(reply({ token: 'b', expires_in: 7200 }))
  expect([(await first).apiKey, (await second).apiKey, (await third).apiKey]).toEqual(['a', 'a', 'b'])
  // Without a lifetime in the reply 1800 s are assumed, less 90 s of buffer. The 7200 s of the
  // other key are cut to the 30 minutes that a key may be kept.
  expect((await first).validUntilMs).toBe(6000 + 1_710_000)
  expect((await third).validUntilMs).toBe(6000 + 1_800_000)

  now = 6000 + 1_799_999
  expect((await fetchKey('', 'a')).apiKey).toBe('b')
  void fetchKey('somebody else')
  // The key is valid only before its last millisecond, so this step makes the next call ask again.
  now += 1
  void fetchKey()
  expect(answers).toHaveLength(4)
})

it('never hands out a refused key again', async () => {
  const first = fetchKey()
  answers[0]?.(reply({ api_key: 'a' }))
  await first
  // Naming the key as refused drops it from the cache, though its time isn't up.
  const second = fetchKey('', 'a')
  answers[1]?.(reply({ api_key: 'b' }))
  expect((await second).apiKey).toBe('b')
  expect((await fetchKey()).apiKey).toBe('b')
})

it('hands out a key that hardly lives, but does not keep it', async () => {
  const key = fetchKey()
  answers[0]?.(reply({ api_key: 'short', expiresIn: 60 }))
  // 60 s less the buffer of 90 s is below zero and counts as 0, so the key expires at the current
  // time, which is 0.
  expect(await key).toEqual({ apiKey: 'short', validUntilMs: 0 })
  void fetchKey()
  expect(answers).toHaveLength(2)
})

it.each([
  [
    'a key in the wrong place',
    reply({ data: { api_key: 'x' } }),
    'Backend did not return a transcription API key.',
  ],
  ['401', reply({}, 401), 'Session expired or unauthorized. Please sign in again.'],
  ['500', new Response('', { status: 500 }), 'Failed to fetch transcription token: HTTP 500'],
  ['502', new Response('bad', { status: 502 }), 'Failed to fetch transcription token: HTTP 502 (bad)'],
  ['no network', new Error('fetch failed'), 'fetch failed'],
])('fails for %s', async (_, answer, message) => {
  const key = fetchKey()
  answers[0]?.(answer)
  // An Error is compared by its whole message, where a string would be content with a part.
  await expect(key).rejects.toThrow(new Error(message))
})

const NO_ALLOWANCE = 'Insufficient weekly allowance and credits for this transcription'
// The numbers may come under other names, and are rounded to three decimals. A body that can't be
// read gives zeros, and a failed request counts as a spent allowance if its text says so.
it.each([
  [
    reply(
      {
        message: ' Used up ',
        data: { weeklyUsed: 12.34567, limit: 10, subscription: 'free' },
        resetsAt: 'soon',
      },
      402,
    ),
    { used: 12.346, limit: 10, plan: 'free', message: 'Used up', resetsAt: 'soon' },
  ],
  [
    new Response('?', { status: 402 }),
    { used: 0, limit: 0, plan: '', message: NO_ALLOWANCE, resetsAt: null },
  ],
  [new Error('Weekly limit'), { used: 0, limit: 0, plan: '', message: NO_ALLOWANCE, resetsAt: null }],
])('tells a spent allowance with its numbers', async (answer, quota) => {
  const key = fetchKey()
  answers[0]?.(answer)
  await expect(key).rejects.toMatchObject({ name: 'QuotaExceededError', quota })
})
