// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { playCore } from '../../page.fixture'
import { AuthProvider, useAuth } from './auth'

afterEach(cleanup)

/** Ada is signed in until Noah takes her place. */
async function setUp() {
  // Does nothing until the provider's effect subscribes; from then on it is the session's own
  // onAuthenticated.
  let signIn = (_: { id: string }) => {}
  const authFetch = vi.fn(async () => ({ status: 200, body: 'hers' }))
  playCore({ auth: { authFetch } })
  Object.assign(window, {
    getUser: async () => ({ id: 'ada' }),
    onAuthenticated(listener: typeof signIn) {
      signIn = listener
    },
  })
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={new QueryClient()}>
      <AuthProvider>{children}</AuthProvider>
    </QueryClientProvider>
  )
  const { result } = renderHook(useAuth, { wrapper })
  await expect.poll(() => result.current.token).toBe('ada')
  // Taken once while Ada is signed in and kept, as work that outlives her session would keep it.
  // The context offers a new fetch after the switch, but this one stays bound to her.
  const { apiFetch } = result.current
  return {
    ask: () => apiFetch('http://backend/take'),
    authFetch,
    // The session changes its token at once within this call, and act lets React render the change
    // before the test goes on.
    replace: () => act(() => signIn({ id: 'noah' })),
  }
}

it('asks and answers for the one who is signed in', async () => {
  const { ask } = await setUp()
  expect(await (await ask()).text()).toBe('hers')
})

it('asks nothing in the name of the next person', async () => {
  const { ask, authFetch, replace } = await setUp()
  replace()
  await expect(ask()).rejects.toThrow('signed out')
  expect(authFetch).not.toHaveBeenCalled()
})

it('brings the next person no answer that was meant for the one before', async () => {
  const { ask, replace } = await setUp()
  const answer = ask()
  // The request has already passed its first check in Ada's name, so it is the second check, after
  // the response, that has to hold the answer back.
  replace()
  await expect(answer).rejects.toThrow('signed out')
})
