// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest'
import { readAuthPushError } from './auth-errors'
import { createSession, type SessionDeps } from './session'

let online: MockInstance<() => boolean>
let deps: { [K in keyof SessionDeps]: ReturnType<typeof vi.fn<SessionDeps[K]>> }

beforeEach(() => {
  vi.useFakeTimers()
  online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true)
  deps = {
    getUser: vi.fn(async () => null),
    getSessionStatus: vi.fn(async () => 'invalid' as const),
    signOutClient: vi.fn(async () => {}),
    signOutCore: vi.fn(async () => {}),
    isAccountVerified: vi.fn(async () => false),
    showWidget: vi.fn(async () => {}),
    capture: vi.fn(),
    captureException: vi.fn(),
  }
})
afterEach(() => void vi.useRealTimers())

describe('the first check', () => {
  it('finds a stored user without asking the backend', async () => {
    deps.getUser.mockResolvedValue({ id: 'ada', emailVerified: 'true' })
    const session = createSession(deps)
    await session.refreshSession()
    expect(session.getState()).toMatchObject({
      token: 'ada',
      hasOnboarded: true,
      isLoading: false,
      emailVerified: false,
    })
    expect(deps.getSessionStatus).not.toHaveBeenCalled()
    expect(deps.capture).toHaveBeenCalledWith('auth_completed', { has_onboarded: true })
  })

  it('keeps trying while the backend is down, ten times', async () => {
    deps.getSessionStatus.mockResolvedValue('unknown')
    const session = createSession(deps)
    await session.refreshSession()
    for (let i = 0; i < 10; i++) {
      expect(session.getState()).toMatchObject({ isLoading: true, hasResolvedOnboarding: false })
      await vi.advanceTimersByTimeAsync(3000)
    }
    expect(session.getState()).toMatchObject({
      token: null,
      isLoading: false,
      error: 'Could not reach Wembrix to load your session. Please sign in again.',
    })
  })

  it('waits without end while offline', async () => {
    online.mockReturnValue(false)
    deps.getSessionStatus.mockResolvedValue('unknown')
    const session = createSession(deps)
    await session.refreshSession()
    await vi.advanceTimersByTimeAsync(120_000)
    expect(session.getState().isLoading).toBe(true)
    session.stop()
  })
})

describe('signing out', () => {
  it('holds, also offline, and against a check that began before it', async () => {
    let answer = (_: unknown) => {}
    deps.getUser.mockReturnValue(
      new Promise((resolve) => {
        answer = resolve
      }),
    )
    deps.signOutCore.mockRejectedValue(new Error('offline'))
    const session = createSession(deps)
    session.onAuthenticated({ id: 'ada' })
    const check = session.refreshSession({ silent: true })
    await session.signOut()
    answer({ id: 'ada' })
    await check
    expect(session.getState().token).toBeNull()
    expect(deps.capture).toHaveBeenLastCalledWith('auth_signed_out', { reason: 'user' })
  })
})

it.each([
  [{ error: { status: 400, message: 'No fields to update' } }, { ignorable: true }],
  [{ error: { status: 401 } }, { expected: true, message: 'Authentication error' }],
  [
    { error: new Error('Session expired'), path: '/x' },
    { expected: true, path: '/x' },
  ],
  [{ error: new Error('Session expired') }, { expected: false }],
  [
    { body: { message: ' unknown error ', code: 'invalid_token' } },
    { expected: true, message: 'Authentication error' },
  ],
  ['odd', { expected: false, message: 'Authentication error' }],
])('reads the error %j', (context, expected) => {
  expect(readAuthPushError(context)).toMatchObject(expected)
})
