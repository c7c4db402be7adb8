// Who is signed in, as far as the window knows. The session itself lives in the core; here are only its user
// and the verdicts. A store of its own, so that the rules can be read and tested without a screen.

import { extractHasOnboarded } from '../../../shared/account/info'
import { isNavigatorOffline } from '../connectivity'
import { extractEmailVerified, readAuthPushError } from './auth-errors'

export const SESSION_REQUEST_TIMEOUT_MS = 10_000
export const SESSION_RETRY_MS = 3000
export const SESSION_MAX_INCONCLUSIVE = 10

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
  /** The stored session's user, or nothing. */
  getUser(): Promise<unknown>
  /** Whether a session exists: "unknown" while the backend is out of reach. */
  getSessionStatus(): Promise<'valid' | 'invalid' | 'unknown' | undefined>
  /** Both halves of the sign-out: the auth client's and the core's own. */
  signOutClient(): Promise<unknown>
  signOutCore(): Promise<unknown>
  isAccountVerified(): Promise<boolean>
  showWidget(): Promise<unknown>
  capture(event: string, properties?: Record<string, unknown>): void
  captureException(error: unknown, properties: Record<string, unknown>): void
}

export type Session = ReturnType<typeof createSession>

export function createSession(deps: SessionDeps) {
  let state: SessionState = {
    token: undefined,
    isLoading: true,
    hasOnboarded: true,
    hasResolvedOnboarding: false,
    emailVerified: false,
    error: null,
  }
  const listeners = new Set<() => void>()
  let lastUserId: string | null = null
  let inconclusive = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  /** Raised by each sign-out and each pushed user: a check that began before gives up its answer. */
  let generation = 0

  function set(change: Partial<SessionState>): void {
    state = { ...state, ...change }
    for (const listener of [...listeners]) listener()
  }

  function applyUser(record: unknown, error: string | null = state.error): void {
    const id = (record as { id?: unknown } | null)?.id
    const token = typeof id === 'string' ? id : null
    const hasOnboarded = extractHasOnboarded(record) ?? true
    set({
      token,
      hasOnboarded,
      hasResolvedOnboarding: true,
      emailVerified: extractEmailVerified(record),
      error,
    })
    if (token && token !== lastUserId) deps.capture('auth_completed', { has_onboarded: hasOnboarded })
    lastUserId = token
  }

  function applySignedOut(error: string | null, more: Partial<SessionState> = {}): void {
    set({ token: null, hasOnboarded: true, hasResolvedOnboarding: true, error, ...more })
    lastUserId = null
  }

  async function checkAccount(): Promise<void> {
    if (!(await deps.isAccountVerified())) return
    set({ emailVerified: true })
    await deps.showWidget()
  }

  async function refreshSession({ silent = false } = {}): Promise<void> {
    clearTimeout(retry)
    if (!silent) set({ isLoading: true })
    const startedIn = generation
    const isCurrent = () => generation === startedIn
    try {
      const user = await withTimeout(
        deps.getUser().catch(() => null),
        null,
      )
      const id = (user as { id?: unknown } | null)?.id
      const signedIn = typeof id === 'string'
      const status = signedIn
        ? 'valid'
        : await withTimeout(
            deps.getSessionStatus().catch(() => 'invalid' as const),
            'unknown',
          )
      if (!isCurrent()) return set({ isLoading: false })

      if (!signedIn && status === 'unknown') {
        const offline = isNavigatorOffline()
        if (offline || inconclusive < SESSION_MAX_INCONCLUSIVE) {
          if (!offline) inconclusive++
          clearTimeout(retry)
          retry = setTimeout(() => void refreshSession({ silent }), SESSION_RETRY_MS)
          return
        }
        inconclusive = 0
        applyUser(null, 'Could not reach Wembrix to load your session. Please sign in again.')
      } else {
        inconclusive = 0
        applyUser(signedIn ? user : null, null)
        // The screen does not wait for the widget.
        if (signedIn) void checkAccount().catch(() => {})
      }
    } catch (error) {
      deps.captureException(error, { source: 'auth.refresh_session' })
      if (isCurrent()) applySignedOut('Failed to load authentication state.')
    }
    set({ isLoading: false })
  }

  return {
    getState: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    refreshSession,
    stop: () => clearTimeout(retry),

    onAuthenticated(record: unknown): void {
      generation++
      applyUser(record, null)
      void checkAccount().catch(() => {})
    },
    onUserUpdated: (record: unknown) => applyUser(record),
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
      if (expected) {
        generation++
        applySignedOut(message, { emailVerified: false })
      } else set({ error: message })
    },

    markOnboarded: () => set({ hasOnboarded: true, hasResolvedOnboarding: true }),

    async signOut(): Promise<void> {
      generation++
      clearTimeout(retry)
      const had = lastUserId
      try {
        await deps.signOutClient().catch(() => {})
        await deps.signOutCore().catch(() => {})
        generation++
        applySignedOut(null)
        if (had) deps.capture('auth_signed_out', { reason: 'user' })
      } catch (error) {
        deps.captureException(error, { source: 'auth.sign_out' })
        set({ error: 'Failed to clear authentication state.' })
      }
    },
  }
}

function withTimeout<T>(work: Promise<T>, fallback: T): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, SESSION_REQUEST_TIMEOUT_MS, fallback)
    work.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
