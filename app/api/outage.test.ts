// @vitest-environment happy-dom
import { onlineManager } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { MINUTE_MS } from '../../shared/durations'
import { createOutageWatch } from './outage'

let leave = () => {}
beforeEach(() => {
  // The watch takes 0 as the end of the last outage before there was any. A clock near 0 would
  // make the first failure look like one soon after an outage.
  vi.useFakeTimers({ now: 1e12 })
  // The online manager listens to the window's events only while it has a subscriber.
  leave = onlineManager.subscribe(() => {})
})
afterEach(() => {
  vi.useRealTimers()
  // The manager is shared by the whole module, so an outage left over would reach the next test.
  onlineManager.setOnline(true)
  leave()
})

/** A backend that answers when the test says so. */
function setUp() {
  // Holds the resolvers of the questions, oldest first, including those never answered.
  const questions: ((isThere: boolean) => void)[] = []
  const requestFailed = createOutageWatch(() => new Promise((answer) => questions.push(answer)))
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
  return {
    requestFailed,
    pass,
    questions,
    /** Answers the question that was asked last. */
    async answer(isThere: boolean) {
      questions.at(-1)!(isThere)
      // Lets the code that awaits the answer run before the test goes on.
      await pass(0)
    },
    webViewNoticesNetwork: () => void window.dispatchEvent(new Event('online')),
  }
}

it('asks soon in each outage, also when the web view noticed the end of a long one', async () => {
  const { requestFailed, pass, questions, answer, webViewNoticesNetwork } = setUp()
  requestFailed()
  for (let time = 0; time < 6; time++) {
    // The pauses are 3, 6, 12, 24, 30 and 30 seconds, so each round of 30 seconds brings exactly
    // one question.
    await pass(30_000)
    await answer(false)
  }
  webViewNoticesNetwork()
  expect(onlineManager.isOnline()).toBe(true)
  // The timer that was still set runs out, finds the manager online and asks nothing.
  await pass(MINUTE_MS)
  expect(questions).toHaveLength(6)

  requestFailed()
  // The new outage starts again with 3 seconds, not with the 30 that the long one had reached.
  await pass(3000)
  await answer(true)
  expect(onlineManager.isOnline()).toBe(true)
})

it.each([true, false])('lets an answer that comes too late change nothing: %s', async (late) => {
  const { requestFailed, pass, questions, answer, webViewNoticesNetwork } = setUp()
  requestFailed()
  await pass(3000)
  webViewNoticesNetwork()
  requestFailed()
  await pass(1000)
  // Answers the question of the first outage. The second has set a new timer since, so even a yes
  // must not end it.
  await answer(late)
  expect(onlineManager.isOnline()).toBe(false)
  await pass(2000)
  expect(questions).toHaveLength(2)
  await answer(true)
  expect(onlineManager.isOnline()).toBe(true)

  // Only one thing goes on failing: it is tried again after a rest.
  requestFailed()
  await answer(true)
  // The rest of 3 seconds ends in a new outage, which asks after 3 more. That question is left
  // open.
  await pass(6000)
  const answerLate = questions.at(-1)!
  webViewNoticesNetwork()
  requestFailed()
  // This goes to the newer question, asked at once by the failure; the older one is answered on
  // the next line.
  await answer(true)
  answerLate(late)
  // The second rest is 6 seconds, twice the first: after 5 all is still online, and one more
  // second begins the outage.
  await pass(5000)
  expect(onlineManager.isOnline()).toBe(true)
  await pass(1000)
  expect(onlineManager.isOnline()).toBe(false)
  await pass(3000)
  await answer(true)
  expect(onlineManager.isOnline()).toBe(true)
  expect(questions).toHaveLength(6)
})
