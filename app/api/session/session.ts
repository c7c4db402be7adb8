// Who is signed in, as far as the window knows. The session itself lives in the core; here are only its user
// and the verdicts. A store of its own, so that the rules can be read and tested without a screen.

import { extractHasOnboarded } from '../../../shared/account/info'
import { isNavigatorOffline, withRequestTimeout } from '../connectivity'
import { createStore } from '../store'
import { extractEmailVerified, readAuthPushError } from './auth-errors'

const SESSION_REQUEST_TIMEOUT_MS = 10_000
const SESSION_RETRY_MS = 3000
const SESSION_LONGEST_RETRY_MS = 60_000
/** How many questions may stay without an answer before the loading screen says why it is still there. */
const PATIENT_QUESTIONS = 2

const SESSION_ENDED_MESSAGE =
  'Your session has ended. Sign in again to go on: everything you dictated is still here.'
const OUT_OF_REACH_MESSAGE = 'Wembrix can’t be reached right now. Trying again…'

export interface SessionState {
  /** The signed-in user's id, no credential. Null when signed out, absent before the first answer. */
  token: string | null | undefined
  isLoading: boolean
  hasOnboarded: boolean
  hasResolvedOnboarding: boolean
  emailVerified: boolean
  error: string | null
}

export interface SessionDeps {
  /** Gives the signed-in user, or nothing when signed out; it rejects while nobody can tell. */
  getUser(): Promise<unknown>
  /** Tells whether there is a session; "unknown" while the backend is out of reach. */
  getSessionStatus(): Promise<'valid' | 'invalid' | 'unknown' | undefined>
  /** Both halves of the sign-out: the auth client's and the core's own. */
  signOutClient(): Promise<unknown>
  signOutCore(): Promise<unknown>
  isAccountVerified(): Promise<boolean>
  showWidget(): Promise<unknown>
  /** Is given the user's record before anybody else can ask for it. */
  onUser(record: unknown): void
  capture(event: string, properties?: Record<string, unknown>): void
}

export type Session = ReturnType<typeof createSession>

const idOf = (record: unknown): string | null => {
  const id = (record as { id?: unknown } | null)?.id
  return typeof id === 'string' ? id : null
}

export function createSession(deps: SessionDeps) {
  const { get: getState, ...store } = createStore<SessionState>({
    token: undefined,
    isLoading: true,
    hasOnboarded: true,
    hasResolvedOnboarding: false,
    emailVerified: false,
    error: null,
  })
  let unanswered = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  /**
   * Grows with each sign-out and each user whom the core announces: a check that began before then gives up its
   * answer.
   */
  let generation = 0

  const set = (change: Partial<SessionState>): void => store.set({ ...getState(), ...change })

  function applyUser(record: unknown): void {
    const token = idOf(record)
    if (!token) return
    const hasOnboarded = extractHasOnboarded(record) ?? true
    const isNew = token !== getState().token
    deps.onUser(record)
    set({
      token,
      hasOnboarded,
      hasResolvedOnboarding: true,
      emailVerified: extractEmailVerified(record),
      error: null,
    })
    if (isNew) deps.capture('auth_completed', { has_onboarded: hasOnboarded })
  }

  function applySignedOut(error: string | null): void {
    set({
      token: null,
      hasOnboarded: true,
      hasResolvedOnboarding: true,
      emailVerified: false,
      error,
    })
  }

  async function checkAccount(): Promise<void> {
    if (!getState().emailVerified && !(await deps.isAccountVerified())) return
    set({ emailVerified: true })
    await deps.showWidget()
  }

  /** The user's record; null when signed out; undefined when nobody can tell. */
  async function findUser(): Promise<unknown> {
    const user = await withTimeout(deps.getUser())
    if (idOf(user)) return user
    const status = await withTimeout(deps.getSessionStatus().then((answer) => answer ?? 'invalid'))
    return status === 'invalid' ? null : undefined
  }

  /** Asks again later. Until then the screen shows what was last known. */
  function askAgain(silent: boolean): void {
    const pause = Math.min(SESSION_RETRY_MS * 2 ** unanswered, SESSION_LONGEST_RETRY_MS)
    if (!isNavigatorOffline()) unanswered++
    clearTimeout(retry)
    retry = setTimeout(() => void refreshSession({ silent }), pause)
    if (getState().hasResolvedOnboarding) set({ isLoading: false })
    else if (unanswered > PATIENT_QUESTIONS) set({ error: OUT_OF_REACH_MESSAGE })
  }

  async function refreshSession({ silent = false } = {}): Promise<void> {
    clearTimeout(retry)
    if (!silent) set({ isLoading: true })
    const startedIn = generation
    const user = await findUser()
    if (generation !== startedIn) return set({ isLoading: false })
    if (user === undefined) return askAgain(silent)

    unanswered = 0
    if (user) {
      applyUser(user)
      // The check of the account runs beside the screen, which does not wait for it.
      void checkAccount().catch(() => {})
    } else {
      const { token } = getState()
      if (token !== null) applySignedOut(token ? SESSION_ENDED_MESSAGE : null)
    }
    set({ isLoading: false })
  }

  return {
    getState,
    use: store.use,
    refreshSession,
    stop: () => clearTimeout(retry),

    onAuthenticated(record: unknown): void {
      generation++
      applyUser(record)
      void checkAccount().catch(() => {})
    },
    onUserUpdated: applyUser,
    /** A refused change may mean that the session is over: the core knows. */
    onAuthError(context: unknown): void {
      const { ignorable, expected, message, path, code, status } = readAuthPushError(context)
      if (ignorable) return
      deps.capture('auth_failed', {
        message,
        expected,
        ...(path && { auth_path: path }),
        ...(code && { auth_code: code }),
        ...(status !== undefined && { auth_status: status }),
      })
      if (expected) void refreshSession({ silent: true })
    },

    markOnboarded: () => set({ hasOnboarded: true, hasResolvedOnboarding: true }),

    async signOut(): Promise<void> {
      generation++
      clearTimeout(retry)
      // The core's half comes first, because the device is cleared with it: nothing must come between the two.
      await deps.signOutCore().catch(() => {})
      await deps.signOutClient().catch(() => {})
      generation++
      // The event is recorded while it is still known whose session it was.
      if (getState().token) deps.capture('auth_signed_out', { reason: 'user' })
      applySignedOut(null)
    },
  }
}

/** Gives undefined when the work fails or takes too long. */
const withTimeout = <T>(work: Promise<T>): Promise<T | undefined> =>
  withRequestTimeout(work, SESSION_REQUEST_TIMEOUT_MS).catch(() => undefined)
