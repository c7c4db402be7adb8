// @vitest-environment happy-dom
import { QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { INITIAL_CREDIT_BALANCE_STATE } from '../../shared/credits/balance'
import { applyMirroredSidebarUsage, getSidebarUsageState, subscribeSidebarUsage } from './credit-balance'
import { migrateCreditsNudgeLatches } from './credits-nudge-latches'
import { reportDataChanges } from './data-changes'
import { createModeCommits, type SaveMode } from './mode-commits'
import { RESCUE_IN_FLIGHT_EVENT, replaceRescueInFlightUids } from './rescue-in-flight'
import { applyStatus } from './runtime-bridge'
import { getTranscriptionModeState } from './transcription-mode'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

describe('a chosen mode', () => {
  const save = vi.fn<SaveMode>()

  it('reaches the account once the toggling has stopped, unless it ended where it began', () => {
    const { schedule } = createModeCommits()
    // The second call swaps the modes of the first, so one toggle leaves the mode where it began.
    const toggle = () => {
      schedule('macos-speech', 'soniox', save)
      schedule('soniox', 'macos-speech', save)
    }
    toggle()
    vi.advanceTimersByTime(1000)
    expect(save).not.toHaveBeenCalled()
    toggle()
    // With the toggle just before it, this makes three calls without a pause. The first two cancel
    // out, so one save is expected, with the modes of the last.
    schedule('macos-speech', 'soniox', save)
    vi.advanceTimersByTime(1000)
    expect(save).toHaveBeenCalledExactlyOnceWith('macos-speech', 'soniox')
  })

  it('is not lost when the page goes', () => {
    // The mock is shared by the tests of this block and still holds the call from the one before.
    save.mockClear()
    const { schedule, flush } = createModeCommits()
    schedule('macos-speech', 'soniox', save)
    flush()
    // The wait lets a timer left over after the flush show itself as a second save.
    vi.advanceTimersByTime(1000)
    expect(save).toHaveBeenCalledOnce()
  })
})

it('wakes nobody for an unchanged balance', () => {
  const listener = vi.fn()
  const stop = subscribeSidebarUsage(listener)
  const before = getSidebarUsageState()
  // The spread makes a new object with equal figures, so toBe passes only if the store has kept
  // its old record.
  applyMirroredSidebarUsage({ ...INITIAL_CREDIT_BALANCE_STATE })
  expect(getSidebarUsageState()).toBe(before)
  // Only keys of the initial state are copied, so extra is dropped, while the changed dailyResetAt
  // gives a new record and the one expected call of the listener.
  applyMirroredSidebarUsage({ ...INITIAL_CREDIT_BALANCE_STATE, dailyResetAt: 'soon', extra: 1 } as never)
  expect(getSidebarUsageState()).toEqual({ ...INITIAL_CREDIT_BALANCE_STATE, dailyResetAt: 'soon' })
  expect(listener).toHaveBeenCalledOnce()
  stop()
})

it('takes over what the runtime reports, field by field', () => {
  const changes: unknown[] = []
  window.addEventListener(RESCUE_IN_FLIGHT_EVENT, (event) => changes.push((event as CustomEvent).detail))
  // The three entries come down to one: ' a ' is trimmed, the second 'a' is a duplicate and the
  // empty one is left out. Setting the same list again below must not send a second event.
  applyStatus({ rescueInFlightUids: [' a ', 'a', ''] })
  replaceRescueInFlightUids(['a'])
  expect(changes).toEqual([{ uids: ['a'] }])

  // A settled answer without a mode does not make the state ready. The next one does, and its
  // 'local' is kept as 'macos-speech'.
  applyStatus({ modeReconcile: { settled: true, mode: null } })
  expect(getTranscriptionModeState()).toEqual({ mode: null, ready: false })
  applyStatus({ modeReconcile: { settled: true, mode: 'local' } })
  expect(getTranscriptionModeState()).toEqual({ mode: 'macos-speech', ready: true })
})

it('tells the core of new data only, and not of what the window wrote itself', async () => {
  const cache = new QueryClient()
  const told: string[] = []
  const stop = reportDataChanges(cache, (resource) => told.push(resource))
  const fetch = (queryKey: string[], data: unknown) => cache.fetchQuery({ queryKey, queryFn: () => data })
  // At 1000 ms the window is still within its 10 seconds of opening, so a first answer is
  // remembered but not told. At 60 000 ms a first answer counts as news.
  const time = vi.spyOn(performance, 'now').mockReturnValue(1000)
  await fetch(['tones', 'list'], [])
  expect(told).toEqual([])
  time.mockReturnValue(60_000)
  await fetch(['user', 'usage'], { words: 1 })
  // Equal data keeps its identity in the cache, so this answer is not told. Of the later steps,
  // the window's own write of 2 and the library list stay untold too, which leaves usage twice and
  // tones once.
  await fetch(['user', 'usage'], { words: 1 })
  cache.setQueryData(['user', 'usage'], { words: 2 })
  await fetch(['user', 'usage'], { words: 3 })
  await fetch(['tones', 'with-apps', 'linux'], [])
  await fetch(['tones', 'library', 'all'], [])
  expect(told).toEqual(['usage', 'usage', 'tones'])
  stop()
})

it('hands old nudge marks over once', async () => {
  const migrate = vi.fn(async () => {})
  const hand = () => migrateCreditsNudgeLatches({ storage: localStorage, userId: 'u', migrate })
  localStorage.setItem('widget:free-credits-nudge-shown:u', '1')
  // The first try fails and must leave the mark in place. The second then hands it over and
  // returns true, and the third finds nothing and returns false.
  migrate.mockRejectedValueOnce(new Error('busy'))
  await hand().catch(() => {})
  expect([await hand(), await hand()]).toEqual([true, false])
  expect(migrate).toHaveBeenLastCalledWith({ userId: 'u', tier: null, freeCreditsOut: true })
})
