/*
 * Checks when a repeated write shares the answer of the one before it and when it is sent anew. A
 * counting backend answers after half a second of fake time, so the tests can look at the moments
 * before the answer, just after it and once the change is shown.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { shareEqualWrites } from './equal-writes'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const ANSWER_MS = 500
const words = (from: string, more = {}) =>
  ['http://x/words', { method: 'POST', body: from, ...more }] as const

/** A backend that counts what reaches it, and says so. */
function setUp(status = 200) {
  const sent: string[] = []
  const send = shareEqualWrites(async (_, init) => {
    // `push` returns the new length, so the answer is the number of the sending: two askers who
    // both read '1' shared one request.
    const count = sent.push(String(init?.body))
    await new Promise((done) => setTimeout(done, ANSWER_MS))
    if (status === 0) throw new TypeError('fetch failed')
    return new Response(`${count}`, { status })
  })
  // A loss becomes the text 'lost', so that requests nobody awaits leave no unhandled rejection.
  const ask = (...request: Parameters<typeof send>) =>
    send(...request).then(
      (response) => response.text(),
      () => 'lost',
    )
  return { sent, ask }
}

it.each([
  ['done', 200, '1'],
  ['refused', 409, '1'],
  ['lost', 0, 'lost'],
])('a write that is %s is so for both who asked for it', async (_, status, text) => {
  const { ask, sent } = setUp(status)
  const answers = Promise.all([ask(...words('a')), ask(...words('a'))])
  await vi.advanceTimersByTimeAsync(ANSWER_MS)
  expect(await answers).toEqual([text, text])
  // What has been changed is shown first; whatever else is asked for may be tried again at once.
  void ask(...words('a'))
  // A write that succeeded is still remembered and answers this third request, while a refused or
  // lost one is forgotten at once.
  expect(sent).toHaveLength(status === 200 ? 1 : 2)
  // As long as a successful write is remembered after its answer when no reading is under way.
  await vi.advanceTimersByTimeAsync(1000)
  void ask(...words('a'))
  expect(sent).toHaveLength(status === 200 ? 2 : 3)
})

// All go to one address, where only the last write is kept: 'b' pushes out the first 'a'.
it.each([
  ['something else was written meanwhile', ['a', 'b', 'a'], {}],
  ['each is meant', ['a', 'a'], { isEachMeant: true }],
  ['it only reads', ['a', 'a'], { method: 'GET' }],
])('sends an equal request again when %s', (_, bodies, more) => {
  const { ask, sent } = setUp()
  for (const body of bodies) void ask(...words(body, more))
  expect(sent).toEqual(bodies)
})
