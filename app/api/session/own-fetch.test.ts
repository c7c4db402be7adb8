// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { createOwnFetch } from './own-fetch'

const authFetch = vi.fn()
let signedIn: string
/**
 * The fetch belongs to Ada, but its check reads signedIn anew each time, so a test can change the
 * person before or during a request.
 */
const ask = () => createOwnFetch(() => signedIn === 'ada')('http://backend/take')

beforeEach(() => {
  signedIn = 'ada'
  authFetch.mockReset().mockResolvedValue({ status: 200, body: 'hers' })
  Object.assign(window, { conveyor: { auth: { authFetch } } })
})

it('asks and answers for the one who is signed in', async () => {
  expect(await (await ask()).text()).toBe('hers')
})

it('asks nothing in the name of the next person', async () => {
  signedIn = 'noah'
  await expect(ask()).rejects.toThrow('signed out')
  expect(authFetch).not.toHaveBeenCalled()
})

it('brings the next person no answer that was meant for the one before', async () => {
  const answer = ask()
  // The first check ran while ask was called and has passed. Only the check after the response can
  // reject now.
  signedIn = 'noah'
  await expect(answer).rejects.toThrow('signed out')
})
