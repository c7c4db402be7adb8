// @vitest-environment happy-dom
import { onlineManager } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { resolveSyncUidPreferAccount, useOncePerUser } from './once-per-user'

const user = `user_${'a'.repeat(24)}`
/**
 * Both mocked hooks read this object on each call, so a test signs somebody in or out by changing
 * it and rendering again. The mock factories run before this line does, but only their inner
 * functions touch the object, and those run later.
 */
const signedIn: { token: string | null; account?: { user: { id: string } } } = { token: null }
vi.mock('../api/session/auth', () => ({ useAuth: () => ({ token: signedIn.token }) }))
vi.mock('../api/account/hooks', () => ({
  useAccountInfo: () => ({ data: signedIn.account, isFetched: Boolean(signedIn.account) }),
}))

it('synchronises for who is signed in, whoever the last account record belongs to', async () => {
  window.getUser = async () => ({ id: 'b'.repeat(24), email: 'b@example.com' })
  // The last account record names user a while the token names b, so the record is passed over.
  expect(await resolveSyncUidPreferAccount(user, 'b'.repeat(24))).toBe(`user_${'b'.repeat(24)}`)
  // The two ids match once both have the same form, and the signed-in one is returned without
  // fetching the account.
  expect(await resolveSyncUidPreferAccount(user, 'a'.repeat(24))).toBe(user)
  expect(await resolveSyncUidPreferAccount(user, null)).toBe('')
})

it('synchronises once for each sign-in, also when the account is known only later, and again after a failure', async () => {
  const attempts: ((success: boolean) => void)[] = []
  // Each attempt stays open until the test finishes it, which lets the account arrive while the
  // first is under way.
  const work = vi.fn(() => new Promise<boolean>((finish) => attempts.push(finish)))
  window.getUser = async () => ({ id: user, email: 'a@example.com' })
  Object.assign(signedIn, { token: user, account: undefined })
  const { rerender } = renderHook(() => useOncePerUser(work))
  await expect.poll(() => work).toHaveBeenCalledOnce()
  signedIn.account = { user: { id: user } }
  rerender()
  // The effect has started again by now, but waits for the open attempt with the same marker. The
  // pause gives a wrong second call time to show.
  await new Promise((done) => setTimeout(done, 10))
  expect(work).toHaveBeenCalledOnce()

  // The failure releases the waiting start, which makes the second attempt without another render.
  attempts[0]?.(false)
  await expect.poll(() => work).toHaveBeenCalledTimes(2)
  attempts[1]?.(true)
  // Signing out clears the remembered attempt, so the same user counts as new afterwards despite
  // the success.
  signedIn.token = null
  rerender()
  signedIn.token = user
  rerender()
  await expect.poll(() => work).toHaveBeenCalledTimes(3)
})

it('synchronises once an outage is over, in which it failed', async () => {
  let success = false
  const work = vi.fn(async () => success)
  Object.assign(signedIn, { token: user, account: { user: { id: user } } })
  renderHook(() => useOncePerUser(work))
  await expect.poll(() => work).toHaveBeenCalledOnce()
  const pass = async () => {
    // Going offline and coming back are rendered separately, because the effect must see the value
    // change.
    act(() => onlineManager.setOnline(false))
    act(() => onlineManager.setOnline(true))
    await new Promise((done) => setTimeout(done, 10))
  }
  success = true
  await pass()
  expect(work).toHaveBeenCalledTimes(2)
  await pass()
  expect(work).toHaveBeenCalledTimes(2)
})
