/*
 * Checks how the tracker shares, caches and times out its reads of the focused app. Time is faked,
 * so the age of the cache, the read timeout and the polling are all driven by moving the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createRuntimeClock } from '../../../shared/clock'
import type { FocusedApp } from '../../ipc/schemas'
import { createFocusedAppTracker } from './tracker'

beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

const app = (name: string) => ({ name }) as FocusedApp

function setUp() {
  const getFocusedApp = vi.fn(async (): Promise<FocusedApp | null> => app('Editor'))
  const onFocused = vi.fn()
  const tracker = createFocusedAppTracker({
    system: { getFocusedApp },
    clock: createRuntimeClock(),
    onFocused,
  })
  return { tracker, getFocusedApp, onFocused }
}

test('concurrent reads are one; afterwards the known app is answered at once and renewed when it is old', async () => {
  const { tracker, getFocusedApp } = setUp()
  // The cache is still empty, so both calls wait for the same read.
  expect(await Promise.all([tracker.resolve(), tracker.resolve()])).toEqual([app('Editor'), app('Editor')])
  expect(getFocusedApp).toHaveBeenCalledTimes(1)

  getFocusedApp.mockResolvedValue(app('Mail'))
  // Past the 2000 ms for which a read counts as fresh: resolve still answers Editor, but starts
  // the read that finds Mail.
  await vi.advanceTimersByTimeAsync(2500)
  expect(await tracker.resolve()).toEqual(app('Editor'))
  await vi.advanceTimersByTimeAsync(0)
  expect(tracker.cached()).toEqual(app('Mail'))
})

test('a read that takes too long or fails leaves the known app', async () => {
  const { tracker, getFocusedApp, onFocused } = setUp()
  await tracker.refresh()
  // Answers after 3000 ms, past the 2000 ms timeout, so the late app is never cached.
  getFocusedApp.mockImplementation(
    () => new Promise((resolve) => setTimeout(() => resolve(app('Late')), 3000)),
  )
  const slow = tracker.refresh()
  await vi.advanceTimersByTimeAsync(5000)
  expect(await slow).toBeNull()
  getFocusedApp.mockRejectedValue(new Error('no widget'))
  expect(await tracker.refresh()).toBeNull()
  expect(tracker.cached()).toEqual(app('Editor'))
  expect(onFocused).toHaveBeenCalledTimes(1)
})

test('it polls while a take is live, with one timer, and forgets all when it is disposed', async () => {
  const { tracker, getFocusedApp, onFocused } = setUp()
  tracker.setLive(true)
  tracker.setLive(true)
  await vi.advanceTimersByTimeAsync(2400)
  // Reads at 0, 1200 and 2400 ms. The second setLive replaces the timer and joins the read already
  // under way.
  expect(getFocusedApp).toHaveBeenCalledTimes(3)
  tracker.setLive(false)
  await vi.advanceTimersByTimeAsync(5000)
  expect(getFocusedApp).toHaveBeenCalledTimes(3)

  const onItsWay = tracker.refresh()
  // Disposed before the answer arrives, so the app is neither cached nor reported.
  tracker.dispose()
  await onItsWay
  expect(tracker.cached()).toBeNull()
  expect(onFocused).toHaveBeenCalledTimes(3)
})
