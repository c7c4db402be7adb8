/*
 * Steps a fake clock to the very millisecond on which a top-up falls due, and counts the calls of
 * fetchToken around it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../../shared/clock'
import { createKeyPrewarm } from './key-prewarm'

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  return () => vi.useRealTimers()
})

it('fetches a key when the last one runs out, and sooner after a failure', async () => {
  const lifetimes = [1_710_000, null, 0]
  const fetchToken = vi.fn(async () => {
    const lifetime = lifetimes.shift()
    if (lifetime === null) throw new Error('offline')
    return { apiKey: 'key', validUntilMs: Date.now() + (lifetime ?? 0) }
  })
  const prewarm = createKeyPrewarm({ fetchToken, clock: createRuntimeClock() })
  prewarm.refresh()
  expect(fetchToken).not.toHaveBeenCalled()
  prewarm.start()
  prewarm.start()
  // Each pair holds a wait and the calls so far. The first key lasts 1,710,000 ms plus 1000, the
  // failure waits 60,000, and a lifetime of 0 would give 1000, so the least delay of 10,000
  // applies.
  for (const [wait, calls] of [
    [1_710_999, 1],
    [1, 2],
    [59_999, 2],
    [1, 3],
    [10_000, 4],
  ] as const) {
    await vi.advanceTimersByTimeAsync(wait)
    expect(fetchToken).toHaveBeenCalledTimes(calls)
  }

  prewarm.refresh()
  prewarm.stop()
  await vi.advanceTimersByTimeAsync(100_000)
  expect(fetchToken).toHaveBeenCalledTimes(5)
})
