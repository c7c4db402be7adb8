// @vitest-environment happy-dom
import { createSurroundings, playCore } from '../page.fixture'
import 'fake-indexeddb/auto'
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createQueryClient } from '../api/query'
import type { AuthContextValue } from '../api/session/auth'
import { clearAfterSession } from '../api/session/clearing'
import { CLEARING_KEY, LAST_USER_ID_KEY } from '../api/session/local-data'
import { useLogout } from '../api/session/sign-out'
import { useUserSwitch } from '../api/session/user-switch'
import { notifySessionInvalid } from '../api/transport'
import { resolveRootScreen, useRootScreen } from './root-screen'
import { useSessionEnd } from './session-end'

/**
 * Gets its result in beforeEach. Tests that need a locked database let only the first call reject,
 * so that the next attempt succeeds.
 */
const clearDatabase = vi.fn<() => Promise<void>>()
const clearRecordings = vi.fn(async () => {})
const signOut = vi.fn(async () => {})
const revalidate = vi.fn(async () => {})
const cache = createQueryClient()
const session = { token: 'ada', signOut, revalidate } as unknown as AuthContextValue
const wrapper = createSurroundings(session, cache)

beforeEach(() => {
  playCore({ db: { reset: clearDatabase }, rescueStore: { clear: clearRecordings } })
  clearDatabase.mockResolvedValue()
  localStorage.clear()
})
afterEach(() => {
  cleanup()
  vi.clearAllMocks()
})

/**
 * Leaves out isDeviceReady, which the table test fills in as true and single rows override.
 */
const present = { token: 'ada', isLoading: false, hasOnboarded: true, hasResolvedOnboarding: true }

// The fourth row shows that an unready device holds back only somebody with a token: without one
// the sign-in screen appears at once. In the second row hasOnboarded is false as well, but that
// counts for nothing until it has been resolved.
it.each([
  [{ ...present, isLoading: true }, 'loading'],
  [{ ...present, hasOnboarded: false, hasResolvedOnboarding: false }, 'loading'],
  [{ ...present, isDeviceReady: false }, 'loading'],
  [{ ...present, token: null, isDeviceReady: false }, 'auth'],
  [{ ...present, hasOnboarded: false }, 'onboarding'],
  [present, 'main'],
])('shows for %j the screen "%s"', (facts, screen) => {
  expect(resolveRootScreen({ isDeviceReady: true, ...facts })).toBe(screen)
})

it('shows somebody round to the end, though the account is marked before', () => {
  const { result, rerender } = renderHook(useRootScreen, {
    initialProps: { ...present, hasOnboarded: false, isDeviceReady: true },
  })
  // The account now counts as set up under the same token. The hook remembers that token as a
  // newcomer's, so it goes on answering "onboarding" until endOnboarding is called.
  rerender({ ...present, isDeviceReady: true })
  expect(result.current.screen).toBe('onboarding')
  act(() => result.current.endOnboarding())
  expect(result.current.screen).toBe('main')
})

it('shows nobody round who has seen it elsewhere before signing in again', () => {
  const newcomer = { ...present, token: 'ada' as string | null, hasOnboarded: false, isDeviceReady: true }
  const { result, rerender } = renderHook(useRootScreen, { initialProps: newcomer })
  // Passing through "auth" makes the hook forget the newcomer. Otherwise the same token would be
  // taken for somebody still being shown round.
  rerender({ ...newcomer, token: null })
  rerender({ ...present, isDeviceReady: true })
  expect(result.current.screen).toBe('main')
})

it('keeps a new user out until the last one’s data is gone, however often that takes', async () => {
  vi.useFakeTimers()
  localStorage.setItem(LAST_USER_ID_KEY, 'noah')
  localStorage.setItem('wembrix:history-auto-delete', 'daily')
  // The first attempt to clear fails, so the device can only become ready through a second one.
  clearDatabase.mockRejectedValueOnce(new Error('database is locked'))
  const { result, rerender } = renderHook(({ token }) => useUserSwitch(token), {
    wrapper,
    initialProps: { token: null as string | null },
  })
  rerender({ token: 'ada' })
  // One millisecond short of three seconds no second attempt has succeeded. The old id must still
  // be stored, since it is what tells that another user's data remains.
  await act(() => vi.advanceTimersByTimeAsync(2999))
  expect(result.current).toBe(false)
  expect(localStorage.getItem(LAST_USER_ID_KEY)).toBe('noah')

  // Brings the clock to 3099 ms, past the retry.
  await act(() => vi.advanceTimersByTimeAsync(100))
  expect(result.current).toBe(true)
  // The old user's setting is gone too, and the new id is the only entry left.
  expect({ ...localStorage }).toEqual({ [LAST_USER_ID_KEY]: 'ada' })
  expect(clearDatabase).toHaveBeenCalledTimes(2)

  // Signing out and in again as the same user finds the own id in storage, so the device is ready
  // without a third call.
  rerender({ token: null })
  rerender({ token: 'ada' })
  expect(result.current).toBe(true)
  expect(clearDatabase).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

it('asks once for all requests that are refused together, and clears nothing on the device', async () => {
  renderHook(useSessionEnd, { wrapper })
  // The second notice arrives while the first is still waiting for revalidate, so it is dropped.
  await act(async () => {
    notifySessionInvalid()
    notifySessionInvalid()
  })
  expect(revalidate).toHaveBeenCalledTimes(1)
  expect(signOut).not.toHaveBeenCalled()
  expect(clearDatabase).not.toHaveBeenCalled()
  expect(clearRecordings).not.toHaveBeenCalled()
})

it('clears the device when the user signs out, and lets nobody in until that is done', async () => {
  localStorage.setItem(LAST_USER_ID_KEY, 'ada')
  localStorage.setItem('wembrix:history-auto-delete', 'daily')
  clearDatabase.mockRejectedValueOnce(new Error('database is locked'))
  // Fakes only the timeouts, through which the retry is driven by hand. Other clocks and timers
  // stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { result } = renderHook(() => ({ logOut: useLogout(), isReady: useUserSwitch('ada') }), { wrapper })
  expect(result.current.isReady).toBe(true)
  result.current.logOut()
  await expect.poll(() => clearRecordings).toHaveBeenCalled()
  expect(result.current.isReady).toBe(false)
  // The database refused to be cleared, so the mark stays and keeps the device closed, although
  // the setting is already gone.
  expect({ ...localStorage }).toEqual({ [LAST_USER_ID_KEY]: 'ada', [CLEARING_KEY]: '1' })

  // Each poll moves the clock on by three seconds, enough to set off a waiting retry, and then
  // reads the state.
  const isReadyLater = async () => {
    await act(() => vi.advanceTimersByTimeAsync(3000))
    return result.current.isReady
  }
  await expect.poll(isReadyLater).toBe(true)
  // One failed call and one that worked. Only after that is the mark removed.
  expect(clearDatabase).toHaveBeenCalledTimes(2)
  expect({ ...localStorage }).toEqual({ [LAST_USER_ID_KEY]: 'ada' })
  vi.useRealTimers()
})

// The deletion of the account and the end of its session can reach the window in either order, and
// both must lead to one sign-out and one clearing.
it.each(['before', 'after'])(
  'clears the device of a deleted account %s the backend has ended its session',
  async (answered) => {
    localStorage.setItem(LAST_USER_ID_KEY, 'ada')
    const { result, rerender } = renderHook(({ token }) => useUserSwitch(token), {
      wrapper,
      initialProps: { token: 'ada' as string | null },
    })
    if (answered === 'before') act(() => clearAfterSession('ada'))
    // As long as the token is there, the request to clear is only kept. In the "before" case it
    // takes effect once the token is gone.
    expect(clearDatabase).not.toHaveBeenCalled()
    rerender({ token: null })
    if (answered === 'after') act(() => clearAfterSession('ada'))
    // Nothing may go on saying that everything is still here.
    expect(signOut).toHaveBeenCalledOnce()
    // An account that was restored is the same user's.
    rerender({ token: 'ada' })
    await expect.poll(() => result.current).toBe(true)
    expect(clearDatabase).toHaveBeenCalledTimes(1)
    expect({ ...localStorage }).toEqual({ [LAST_USER_ID_KEY]: 'ada' })

    // From here the device belongs to another user. A late request to clear for the former one
    // must not touch the new user's data.
    rerender({ token: 'noah' })
    await expect.poll(() => localStorage.getItem(LAST_USER_ID_KEY)).toBe('noah')
    clearDatabase.mockClear()
    act(() => clearAfterSession('ada'))
    expect(clearDatabase).not.toHaveBeenCalled()
  },
)

it('signs out whoever deleted their account in a window that ended before they left it', async () => {
  localStorage.setItem(LAST_USER_ID_KEY, 'ada')
  // The mark holds the user's own id here, where an ordinary sign-out leaves "1". Found at the
  // start together with a live token, it leads to a sign-out as well as to the clearing.
  localStorage.setItem(CLEARING_KEY, 'ada')
  const { result } = renderHook(() => useUserSwitch('ada'), { wrapper })
  expect(signOut).toHaveBeenCalledOnce()
  await expect.poll(() => result.current).toBe(true)
  expect({ ...localStorage }).toEqual({ [LAST_USER_ID_KEY]: 'ada' })
  expect(clearDatabase).toHaveBeenCalledOnce()
})
