/*
 * Connects requests from the window to the auth client, the newcomers and the session check, and
 * carries what the client reports back to the page and the runtime. Requests for the app's own
 * channels go through `handle`, those with the `better-auth:` prefix through `handleUnchecked`.
 * Events travel the other way, through the `notify` callbacks in `deps`. No session state is held
 * here.
 */
import type { Requests } from '../../ipc/requests'
import type { AuthFetch } from '../fetch/auth-fetch'
import type { AuthAnswer } from './answer'
import type { AuthClient, SessionUser } from './client'
import type { Newcomers } from './newcomers'
import type { SessionCheckOperations } from './session-check'

interface AuthHandlerDeps {
  auth: AuthClient
  newcomers: Newcomers
  authFetch: AuthFetch
  session: Pick<SessionCheckOperations, 'checkSession' | 'fetchUser'>
  showWidgetIfSessionValid(): Promise<unknown>
  stopWidget(): void
  closeWidgetWindow(): void
  /** A deliberate sign-out: what this machine keeps of the user goes. */
  notifyRuntimeSignedOut(): void
  /** The session has ended without a sign-out: what the user dictated stays. */
  notifyRuntimeSessionEnded(user: SessionUser | null): void
  /** The account's record has changed. */
  notifyAccountChanged(): void
  /** Tells the main window. */
  notifyPage(channel: string, value: unknown): void
}

const SIGN_IN_FAILED = 'Unable to sign in with email and password.'
const COOKIE_NOT_STORED =
  'The backend accepted the sign-in, but the session cookie was not stored by the app. ' +
  'Verify that the server, the proxy and the desktop app use the same cookie prefix.'
const RESET_FAILED = 'Unable to send a password reset email.'
const RESET_SENT = 'If this email exists in our system, check your email for the reset link.'
/**
 * Goes out on the same channel as the client's own failures, so the page learns of an ended
 * session where it already listens for errors.
 */
const SESSION_ENDED = {
  path: '/get-session',
  error: { status: 401, code: 'SESSION_EXPIRED', message: 'Session expired' },
}
const UPDATE_FAILED = 'Failed to update user.'

/**
 * `||` rather than `??`, so that an empty message gives way to the fallback as well.
 */
function readAuthError({ error }: AuthAnswer<unknown>, fallback: string): { message: string; code?: string } {
  return { message: error?.message || fallback, code: error?.code }
}

/** The window's way to the session: verdicts, results and records, never the session itself. */
export function registerAuthHandlers({ handle, handleUnchecked }: Requests, deps: AuthHandlerDeps): void {
  const { auth } = deps

  handle('auth-fetch', deps.authFetch)

  // A silent service gives "unknown", not "invalid", as long as a cookie is held.
  handle('auth-session-status', async () => (await deps.session.checkSession()).status)

  handle('auth-sign-out', () => {
    // The session ends here first of all, whatever the backend will say.
    auth.signOut()
    deps.stopWidget()
    deps.closeWidgetWindow()
    deps.notifyRuntimeSignedOut()
  })

  handle('auth-sign-in-email', async (email, password) => {
    const answer = await auth.signInEmail(email, password)
    if (!answer.data) return { ok: false, ...readAuthError(answer, SIGN_IN_FAILED) }
    // An accepted sign-in is not enough: the session store drops cookies whose names don't match
    // its pattern. Reading the session back shows whether it really holds before the widget
    // appears.
    const session = await auth.getSession()
    if (!session.data?.user) return { ok: false, message: COOKIE_NOT_STORED }
    await deps.showWidgetIfSessionValid()
    return { ok: true }
  })

  handle('auth-request-password-reset', async (email, redirectTo) => {
    const answer = await auth.requestPasswordReset(email, redirectTo)
    // The error decides, not the data: an answer with neither still succeeds and gets the neutral
    // text, which doesn't reveal whether the address is known.
    if (answer.error) return { ok: false, ...readAuthError(answer, RESET_FAILED) }
    return { ok: true, message: answer.data?.message || RESET_SENT }
  })

  handle('auth-update-user', async (fields) => {
    const answer = await auth.updateUser(fields)
    return answer.error ? { ok: false, ...readAuthError(answer, UPDATE_FAILED) } : { ok: true }
  })

  handle('auth-newcomer-get', deps.newcomers.get)
  handle('auth-newcomer-answer', deps.newcomers.answer)
  // The event reaches a page that is already listening; one that loads later asks with
  // `auth-newcomer-get`. An answer for anyone but the person waiting is ignored.
  deps.newcomers.onCame((newcomer) => deps.notifyPage('auth-newcomer', newcomer))

  // The auth client's own script in the page calls these, and chose their names.
  handleUnchecked('better-auth:getUser', () => deps.session.fetchUser())
  handleUnchecked('better-auth:requestAuth', auth.requestAuth)
  handleUnchecked('better-auth:signOut', auth.signOut)
  // The cast checks nothing at run time, hence the `?.` for an absent result and the conversion to
  // text.
  handleUnchecked('better-auth:authenticate', (result) =>
    auth.authenticate(String((result as { token?: unknown } | undefined)?.token)),
  )
  auth.onAuthenticated((user) => deps.notifyPage('better-auth:authenticated', user))
  auth.onUserUpdated((user) => {
    deps.notifyPage('better-auth:user-updated', user)
    deps.notifyAccountChanged()
  })
  auth.onError((failure) => deps.notifyPage('better-auth:error', failure))
  // Unlike a sign-out, this leaves the widget alone. The runtime hears of it before the page does.
  auth.onSessionEnded((user) => {
    deps.notifyRuntimeSessionEnded(user)
    deps.notifyPage('better-auth:error', SESSION_ENDED)
  })
}
