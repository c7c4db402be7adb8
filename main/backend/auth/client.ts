import type { Encryption } from '../../../platform'
import type { HttpFetch } from '../../../platform/http'
import { createListeners } from '../../../platform/listeners'
import { extractHasOnboarded, normalizeAccountInfo } from '../../../shared/account/info'
import { withoutEndSlash } from '../../../shared/address'
import { parseJson } from '../../../shared/json'
import { createAuthFetch } from '../fetch/auth-fetch'
import type { AuthAnswer, AuthError } from './answer'
import { callbackToken, createBrowserSignIn, type SignInCode } from './browser-sign-in'
import { createChoices } from './choices'
import { createSessionStore, type SessionUser } from './session-store'
import { createTelling } from './telling'

export type { SessionUser }

/** The address by which this application names itself to the auth service; it has no web origin. */
const OWN_ORIGIN = 'ai.wembrix.voice:/'
/** Long, since a slow answer is an answer too. Whoever can't wait goes on with what was last known of the session. */
const REQUEST_TIMEOUT_MS = 30_000
const EXCHANGE_PATH = '/electron/token'

interface AuthClientDeps {
  backendUrl: string
  webSiteUrl: string
  clientKey: string
  /** Path of the file that keeps the session. */
  sessionFile(): string
  encryption: Encryption
  openExternal(url: string): Promise<void>
  /** Whether somebody who has signed in may take the place of whoever was here before. */
  admit(user: SessionUser): Promise<boolean>
  fetch: HttpFetch
  now(): number
  log(level: 'warn', message: string, details: Record<string, unknown>): void
}

type SessionAnswer = AuthAnswer<{ user?: SessionUser | null }>

const SIGNED_OUT: SessionAnswer = { data: null, error: null }
/** Reads the user's record as it is now, past the service's cache. */
const FRESH = '/get-session?disableCookieCache=true'
/** Stands in for an answer that the service can't have given, such as the page of a hotel's network. */
const NO_WORD = { data: null, error: { status: 502 } }

/** Whether the service knows no session; other refusals say nothing about it. */
export const saysSignedOut = ({ data, error }: SessionAnswer): boolean =>
  error ? error.status === 401 || error.status === 403 : !data?.user

/** What the application uses of a user's record. The rest may be another at each reading, such as the time of the last. */
const usedOf = (user: SessionUser): string =>
  JSON.stringify([normalizeAccountInfo(user), extractHasOnboarded(user)])

/**
 * The core's line to the auth service, and the one holder of the session. Requests reject when the service can't
 * be reached; a refusal is an answer.
 */
export function createAuthClient(deps: AuthClientDeps) {
  const backendUrl = withoutEndSlash(deps.backendUrl)
  const webSiteUrl = withoutEndSlash(deps.webSiteUrl)
  const session = createSessionStore({ ...deps, file: deps.sessionFile })
  const choices = createChoices(session)
  const browser = createBrowserSignIn(webSiteUrl)
  const authenticated = createListeners<[SessionUser]>()
  const userUpdated = createListeners<[SessionUser]>()
  const sessionEnded = createListeners<[SessionUser | null]>()
  const failed = createListeners<[{ path: string; error: AuthError }]>()
  /** The read that is under way: whoever asks meanwhile gets its answer too. */
  let reading: Promise<SessionAnswer> | null = null

  /** A line to the service. `keep` is told in which generation of the session the cookies were asked for. */
  const createLine = (getCookie: () => string, keep: (cookies: string[], asked: number) => void) =>
    createAuthFetch({
      backendBaseUrl: backendUrl,
      clientKey: deps.clientKey,
      getCookie,
      async fetch(target, init) {
        const asked = session.generation()
        const reply = await deps.fetch(target, { ...init, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) })
        keep(reply.headers['set-cookie'] ?? [], asked)
        return reply
      },
    })
  const ownLine = createLine(session.header, (cookies, asked) => {
    if (asked === session.generation()) session.keep(cookies)
  })

  async function request<T>(
    path: string,
    body?: Record<string, unknown>,
    headers: Record<string, string> = {},
    line = ownLine,
  ): Promise<AuthAnswer<T>> {
    const reply = await line(`${backendUrl}/api/auth${path}`, {
      method: body ? 'POST' : 'GET',
      headers: {
        Accept: 'application/json',
        'Content-Type': 'application/json',
        origin: OWN_ORIGIN,
        ...headers,
      },
      body: body && JSON.stringify(body),
    })
    const content = parseJson(reply.body)
    if (content === undefined && (reply.ok || reply.body.trim())) return NO_WORD
    // The service says of each write that it was done, and `{}` does not.
    if (reply.ok && content && Object.keys(content).length === 0) return NO_WORD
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

  async function askForSession(path: string): Promise<SessionAnswer> {
    const answer = await request<{ user?: SessionUser | null }>(path)
    const { data } = answer
    const isSession = data === null || (typeof data === 'object' && ('user' in data || 'session' in data))
    if (!isSession) return NO_WORD
    const user = data?.user
    if (!user || user.id !== session.user()?.id) return answer
    choices.settle(user)
    if (path === FRESH) choices.giveWay(user)
    return { data: { user: { ...user, ...choices.holding() } }, error: null }
  }

  /** The session as the service sees it now. A read that a sign-in or sign-out has overtaken is made again. */
  async function readSession(path: string): Promise<SessionAnswer> {
    const asked = session.generation()
    let answer = session.header() ? await askForSession(path) : SIGNED_OUT
    // Only two refusals in a row end the session: a single one may be a gateway's slip.
    if (answer.error && saysSignedOut(answer)) answer = await askForSession(path)
    if (asked !== session.generation()) return readSession(path)
    if (saysSignedOut(answer)) endSession()
    else if (answer.data?.user) {
      remember(answer.data.user)
      telling.remind({ isFresh: path === FRESH })
    }
    return answer
  }

  /** Tells once that the session is over, whether the service ended it or it ran out. */
  function endSession(): void {
    const user = session.user()
    if (!user && !session.header()) return
    session.clear()
    sessionEnded.emit(user)
  }

  function remember(user: SessionUser): void {
    const known = session.user()
    if (JSON.stringify(known) === JSON.stringify(user)) return
    session.setUser(user)
    if (!known) authenticated.emit(user)
    else if (usedOf(known) !== usedOf(user)) userUpdated.emit(user)
  }

  function getSession({ disableCookieCache = false } = {}): Promise<SessionAnswer> {
    if (disableCookieCache) return readSession(FRESH)
    if (reading) return reading
    const read = readSession('/get-session').finally(() => {
      if (reading === read) reading = null
    })
    reading = read
    return read
  }

  /**
   * Replaces the session, whoever was signed in before, unless it has ended in the meantime. Somebody else's begins only
   * once they are let in: its cookies are kept apart until then.
   */
  async function begin(
    path: string,
    body: Record<string, unknown>,
  ): Promise<AuthAnswer<{ user: SessionUser }>> {
    const asked = session.generation()
    const cookies: string[] = []
    const line = createLine(
      () => cookies.map((cookie) => cookie.split(';', 1)[0]).join('; '),
      (more) => cookies.push(...more),
    )
    const answer = await request<{ user: SessionUser }>(path, body, {}, line)
    const user = answer.data?.user
    if (typeof user?.id !== 'string') {
      const { error } = answer.error ? answer : NO_WORD
      failed.emit({ path, error })
      return { data: null, error }
    }
    if (asked !== session.generation()) return answer
    if (user.id !== session.user()?.id && !(await deps.admit(user))) {
      void request('/sign-out', {}, {}, line).catch(() => {})
      return { data: null, error: null }
    }
    session.renew()
    session.keep(cookies)
    session.setUser(user)
    authenticated.emit(user)
    return answer
  }

  async function authenticate(token: string): Promise<void> {
    const code = browser.redeem(token)
    if (!code) return
    const { error } = await begin(EXCHANGE_PATH, { ...code } satisfies SignInCode).catch(() => {
      failed.emit({ path: EXCHANGE_PATH, error: NO_WORD.error })
      return NO_WORD
    })
    // The code was not used up: the browser's page can hand it over once more.
    if (error && error.status >= 500) browser.restore(code)
  }

  /** Account changes are trusted only from the web site's origin. */
  function trusted(): Record<string, string> {
    const site = webSiteUrl || backendUrl
    if (!site) return {}
    const { origin } = new URL(site)
    return { origin, referer: origin }
  }

  const telling = createTelling({
    session,
    choices,
    write: (fields) => write('/update-user', fields, trusted()),
    readFresh: () => readSession(FRESH),
    outdateReads() {
      reading = null
      session.renew()
    },
    remember,
    now: deps.now,
  })

  deps.encryption.onAvailable(async () => {
    const answer = await getSession().catch(() => null)
    if (answer?.data?.user) authenticated.emit(answer.data.user)
  })

  return {
    /** The session for the `cookie` header of other backend calls; empty when signed out. */
    getCookie: session.header,
    getSession,
    /** Who was signed in when the service last answered; null when signed out. */
    getKnownUser: session.user,
    /** Milliseconds until the session runs out by age, unless the service renews it. */
    getTimeLeft: session.timeLeft,

    signInEmail: (email: string, password: string) => begin('/sign-in/email', { email, password }),

    requestPasswordReset: (email: string, redirectTo?: string) =>
      write<{ message?: string }>('/request-password-reset', { email, redirectTo }, trusted()),

    choose: telling.choose,
    updateUser: telling.updateUser,
    whenTold: telling.whenTold,

    /** Ends the session at once. The service is told, but nobody waits until it has heard. */
    signOut(): void {
      const cookie = session.header()
      session.clear()
      if (cookie) void request('/sign-out', {}, { cookie }).catch(() => {})
    },

    /** Opens the sign-in page in the user's browser; the rest follows by a link to this application. */
    requestAuth: (): Promise<void> => deps.openExternal(browser.begin()),
    authenticate,
    /** Takes any link or argument that the system hands over, and acts on those that end a sign-in. */
    async handleLink(link: string): Promise<void> {
      const token = callbackToken(link)
      if (token !== null) await authenticate(token)
    },

    /** Somebody has signed in. */
    onAuthenticated: authenticated.add,
    /** The signed-in user's record has changed. */
    onUserUpdated: userUpdated.add,
    /** The session has ended without a sign-out: keep the user's data. */
    onSessionEnded: sessionEnded.add,
    /** The service refused a change. */
    onError: failed.add,
  }
}

export type AuthClient = ReturnType<typeof createAuthClient>
