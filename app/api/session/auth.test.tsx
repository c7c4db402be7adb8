// @vitest-environment happy-dom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { playCore } from '../../page.fixture'
import { useAccountInfo } from '../account/hooks'
import { createQueryClient } from '../query'
import { AuthProvider } from './auth'

it.each([
  ['later', 60_000],
  ['after the clock was set back', -3_600_000],
])('shows what another device has changed in the account to whoever comes back %s', async (_, passed) => {
  // Only Date is faked, so the clock stands still until the test moves it, while expect.poll goes
  // on with real timers.
  vi.useFakeTimers({ toFake: ['Date'] })
  const record = { id: 'user_a', email: 'ada@example.com', emailVerified: true }
  const getUser = vi.fn(async () => ({ ...record, saveTranscriptionHistory: true }))
  window.getUser = getUser
  playCore({})
  const cache = createQueryClient()
  const { result, unmount } = renderHook(useAccountInfo, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={cache}>
        <AuthProvider>{children}</AuthProvider>
      </QueryClientProvider>
    ),
  })
  const keepsHistory = () => result.current.data?.data.saveTranscriptionHistory
  await expect.poll(keepsHistory).toBe(true)

  getUser.mockResolvedValue({ ...record, saveTranscriptionHistory: false })
  const asked = getUser.mock.calls.length
  const comeBack = () => act(() => void window.dispatchEvent(new Event('focus')))
  comeBack()
  // No time has passed since the check at the mount, so isFresh(checkedAt) holds and the focus
  // does not ask for the user again.
  expect(getUser).toHaveBeenCalledTimes(asked)
  // Once the clock has moved, by a minute ahead or an hour back, the next focus must ask again. A
  // check that seems to lie in the future must not count as fresh, or the old setting would stay
  // for that hour.
  vi.setSystemTime(Date.now() + passed)
  comeBack()
  await expect.poll(keepsHistory).toBe(false)
  unmount()
  vi.useRealTimers()
})
