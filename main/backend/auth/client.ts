import type { Encryption } from '../../../platform'
import { createListeners } from '../../../platform/listeners'
import { createAuthFetch } from '../fetch/auth-fetch'
import { callbackToken, createBrowserSignIn, type SignInCode } from './browser-sign-in'
import { createSessionStore } from './session-store'

/** The address by which this application names itself to the auth service; it has no web origin. */
const OWN_ORIGIN = 'ai.wembrix.voice:/'
/** A service that accepts a request and never answers must not hold up the start of the application. */
const REQUEST_TIMEOUT_MS = 10_000

/** The user's record as the auth service gives it; only its id is certain. */
export type SessionUser = { id: string } & Record<string, unknown>

export interface AuthError {
  status: number
  message?: string
  code?: string
}

/** What the service answered: `data` for a success, `error` for a refusal. */
export type AuthAnswer<T> = { data: T | null; error: null } | { data: null; error: AuthError }

export interface AuthClientDeps {
  backendUrl: string
  webSiteUrl: string
  clientKey: string
  /** Path of the file that keeps the session. */
  sessionFile(): string
  encryption: Encryption
  openExternal(url: string): Promise<void>
  fetch: typeof globalThis.fetch
  now(): number
  log(level: 'warn', message: string, details: Record<string, unknown>): void
}

type SessionAnswer = AuthAnswer<{ user?: SessionUser }>

/** Whether the service knows no session; other refusals say nothing about it. */
export const saysSignedOut = ({ data, error }: SessionAnswer): boolean =>
  error ? error.status === 401 || error.status === 403 : !data?.user

const withoutSlashes = (url: string): string => url.trim().replace(/\/+$/, '')

/**
 * The core's line to the auth service, and the one holder of the session. Requests reject when the service can't
 * be reached; a refusal is an answer.
 */
export function createAuthClient(deps: AuthClientDeps) {
  const backendUrl = withoutSlashes(deps.backendUrl)
  const webSiteUrl = withoutSlashes(deps.webSiteUrl)
  const session = createSessionStore({ ...deps, file: deps.sessionFile })
  const browser = createBrowserSignIn(webSiteUrl)
  const authenticated = createListeners<[SessionUser]>()
  const userUpdated = createListeners<[SessionUser]>()
  const sessionEnded = createListeners()
  const failed = createListeners<[{ path: string; error: AuthError }]>()
  /** The read that is under way: whoever asks meanwhile gets its answer too. */
  let reading: Promise<SessionAnswer> | null = null
  /** The stored session is known to be over: that is news only once. */
  let isOver = false

  const authFetch = createAuthFetch({
    backendBaseUrl: backendUrl,
    clientKey: deps.clientKey,
    getCookie: session.header,
    async fetch(target, init) {
      const asked = session.generation()
      const reply = await deps.fetch(target, { ...init, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) })
      if (asked === session.generation()) session.keep(reply.headers.getSetCookie())
      return reply
    },
  })

  async function request<T>(
    path: string,
    body?: Record<string, unknown>,
    headers: Record<string, string> = {},
  ): Promise<AuthAnswer<T>> {
    const reply = await authFetch(`${backendUrl}/api/auth${path}`, {
      method: body ? 'POST' : 'GET',
      headers: {
        Accept: 'application/json',
        'Content-Type': 'application/json',
        origin: OWN_ORIGIN,
        ...headers,
      },
      body: body && JSON.stringify(body),
    })
    const content = parse(reply.body)
    if (reply.ok) return { data: content as T | null, error: null }
    const { message, code } = (content ?? {}) as Partial<AuthError>
    return { data: null, error: { status: reply.status, message, code } }
  }

  async function write<T>(
    path: string,
    body: Record<string, unknown>,
    headers?: Record<string, string>,
  ): Promise<AuthAnswer<T>> {
    const answer = await request<T>(path, body, headers)
    if (answer.error) failed.emit({ path, error: answer.error })
    return answer
  }

  /** The session as the service sees it now. A read that a sign-in or sign-out has overtaken is made again. */
  async function readSession(path: string): Promise<SessionAnswer> {
    if (!session.header()) return { data: null, error: null }
    const asked = session.generation()
    const answer = await request<{ user?: SessionUser }>(path)
    if (asked !== session.generation()) return readSession(path)
    if (saysSignedOut(answer) && !isOver) {
      isOver = true
      sessionEnded.emit()
    } else if (answer.data) isOver = false
    return answer
  }

  function getSession({ disableCookieCache = false } = {}): Promise<SessionAnswer> {
    if (disableCookieCache) return readSession('/get-session?disableCookieCache=true')
    if (reading) return reading
    const read = readSession('/get-session').finally(() => {
      if (reading === read) reading = null
    })
    reading = read
    return read
  }

  /** Replaces the session, whoever was signed in before, unless it has ended in the meantime. */
  async function begin(
    path: string,
    body: Record<string, unknown>,
  ): Promise<AuthAnswer<{ user: SessionUser }>> {
    const asked = session.generation()
    const answer = await write<{ user: SessionUser }>(path, body)
    if (answer.data && asked === session.generation()) {
      session.renew()
      isOver = false
      authenticated.emit(answer.data.user)
    }
    return answer
  }

  async function authenticate(token: string): Promise<void> {
    const code = browser.redeem(token)
    if (code) await begin('/electron/token', { ...code } satisfies SignInCode)
  }

  /** Account changes are trusted only from the web site's origin. */
  function trusted(): Record<string, string> {
    const site = webSiteUrl || backendUrl
    if (!site) return {}
    const { origin } = new URL(site)
    return { origin, referer: origin }
  }

  return {
    /** The session for the `cookie` header of other backend calls; empty when signed out. */
    getCookie: session.header,
    getSession,

    signInEmail: (email: string, password: string) => begin('/sign-in/email', { email, password }),

    requestPasswordReset: (email: string, redirectTo?: string) =>
      write<{ message?: string }>('/request-password-reset', { email, redirectTo }, trusted()),

    async updateUser(fields: Record<string, unknown>): Promise<AuthAnswer<unknown>> {
      const answer = await write('/update-user', fields, trusted())
      if (answer.error) return answer
      // Later reads must find what was just written.
      reading = null
      const read = await getSession({ disableCookieCache: true }).catch(() => null)
      if (read?.data?.user) userUpdated.emit(read.data.user)
      return answer
    },

    /** Ends the session at once. The service is told, but nobody waits until it has heard. */
    signOut(): void {
      const cookie = session.header()
      session.clear()
      if (cookie) void request('/sign-out', {}, { cookie }).catch(() => {})
    },

    /** Opens the sign-in page in the user's browser; the rest follows by a link to this application. */
    requestAuth: (): Promise<void> => deps.openExternal(browser.begin()),
    authenticate,
    /** Takes any link or argument that the system hands over, and minds its own. */
    async handleLink(link: string): Promise<void> {
      const token = callbackToken(link)
      if (token !== null) await authenticate(token).catch(() => {})
    },

    /** Somebody has signed in. */
    onAuthenticated: authenticated.add,
    /** The signed-in user's record has changed. */
    onUserUpdated: userUpdated.add,
    /** The service no longer knows the stored session. Nobody asked for that: keep the user's data. */
    onSessionEnded: sessionEnded.add,
    /** The service refused a change. */
    onError: failed.add,
  }
}

export type AuthClient = ReturnType<typeof createAuthClient>

function parse(body: string): unknown {
  try {
    return JSON.parse(body)
  } catch {
    return null
  }
}
