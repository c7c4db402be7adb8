// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { readAuthPushError } from './auth-errors'
import { createSession, type SessionDeps } from './session'

/**
 * Each dependency is a mock with the signature of the real one, so a test can change a single
 * answer and still pass the whole to createSession.
 */
let deps: { [K in keyof SessionDeps]: ReturnType<typeof vi.fn<SessionDeps[K]>> }

beforeEach(() => {
  // The pauses between retries last up to a minute; with faked timers the tests step through them
  // without waiting.
  vi.useFakeTimers()
  deps = {
    getUser: vi.fn(async () => null),
    getSessionStatus: vi.fn(async () => 'invalid' as const),
    signOutClient: vi.fn(async () => {}),
    signOutCore: vi.fn(async () => {}),
    isAccountVerified: vi.fn(async () => false),
    onUser: vi.fn(),
    showWidget: vi.fn(async () => {}),
    capture: vi.fn(),
  }
})
afterEach(() => void vi.useRealTimers())

describe('the first check', () => {
  it('finds a stored user without asking the backend', async () => {
    // The flag is a string on purpose: only a real boolean counts as verified, so emailVerified
    // stays false. The record says nothing of onboarding, which then counts as done.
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

  it('asks until somebody answers, with growing pauses, and says why it takes so long', async () => {
    deps.getUser.mockRejectedValue(new Error('fetch failed'))
    deps.getSessionStatus.mockResolvedValue('unknown')
    const session = createSession(deps)
    await session.refreshSession()
    // The pauses are 3, 6, 12, 24 and 48 seconds, then 60 each. The first five end after 93
    // seconds and eight more fit into the ten minutes, which makes 14 questions with the first
    // one. An even pause of 3 seconds would make about 200.
    await vi.advanceTimersByTimeAsync(600_000)
    expect(session.getState()).toMatchObject({ token: undefined, isLoading: true })
    expect(session.getState().error).toMatch('can’t be reached')
    expect(deps.getUser.mock.calls.length).toBeLessThan(20)

    deps.getUser.mockResolvedValue({ id: 'ada' })
    // No pause is longer than this, so the next question surely falls within it.
    await vi.advanceTimersByTimeAsync(60_000)
    expect(session.getState()).toMatchObject({ token: 'ada', isLoading: false, error: null })
  })
})

describe('somebody who is signed in', () => {
  async function signIn() {
    deps.getUser.mockResolvedValue({ id: 'ada' })
    const session = createSession(deps)
    await session.refreshSession()
    return session
  }

  it.each(['valid', 'unknown'] as const)(
    'stays so when a read is lost and the status is "%s"',
    async (status) => {
      const session = await signIn()
      // A failed read alone decides nothing. The status is asked next, and only "invalid" signs
      // the user out; any other answer plans a retry and leaves the token as it is.
      deps.getUser.mockRejectedValue(new Error('fetch failed'))
      deps.getSessionStatus.mockResolvedValue(status)
      await session.refreshSession()
      expect(session.getState()).toMatchObject({ token: 'ada', isLoading: false, error: null })
      session.stop()
    },
  )

  it('stays so when a change is refused, unless the core knows that the session is over', async () => {
    const session = await signIn()
    const refused = { path: '/update-user', error: { status: 401 } }
    session.onAuthError(refused)
    // Moves no time, but lets the promises of the silent check settle.
    await vi.advanceTimersByTimeAsync(0)
    expect(session.getState().token).toBe('ada')

    // With no user found, the status is asked, and its default here is "invalid". Since a token
    // was held until now, the message about the ended session appears.
    deps.getUser.mockResolvedValue(null)
    session.onAuthError(refused)
    await vi.advanceTimersByTimeAsync(0)
    expect(session.getState()).toMatchObject({ token: null, error: expect.stringContaining('has ended') })
  })
})

describe('signing out', () => {
  it('holds, also offline, and against a check that began before it', async () => {
    let answer = (_: unknown) => {}
    // Stays open until the test calls answer, so that the sign-out can overtake the check.
    deps.getUser.mockReturnValue(
      new Promise((resolve) => {
        answer = resolve
      }),
    )
    deps.signOutCore.mockRejectedValue(new Error('offline'))
    const session = createSession(deps)
    session.onAuthenticated({ id: 'ada' })
    // The check starts in generation 1, after the announced user. The sign-out raises it to 3, so
    // the late answer is dropped instead of signing Ada in again.
    const check = session.refreshSession({ silent: true })
    await session.signOut()
    answer({ id: 'ada' })
    await check
    expect(session.getState().token).toBeNull()
    expect(deps.capture).toHaveBeenLastCalledWith('auth_signed_out', { reason: 'user' })
  })
})

// The same text is judged by its path: "Session expired" is expected with "/x" and not without
// one. A context without an error key is read as the error itself, and codes match in any case.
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
