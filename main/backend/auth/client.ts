import type { Encryption } from '../../../platform'
import type { HttpFetch } from '../../../platform/http'
import { createListeners } from '../../../platform/listeners'
import { withoutEndSlash } from '../../../shared/address'
import { MINUTE_MS } from '../../../shared/durations'
import { parseJson } from '../../../shared/json'
import { createAuthFetch } from '../fetch/auth-fetch'
import { callbackToken, createBrowserSignIn, type SignInCode } from './browser-sign-in'
import { areOfDevice, createChoices } from './choices'
import { createSessionStore, type SessionUser } from './session-store'

export type { SessionUser }

/** The address by which this application names itself to the auth service; it has no web origin. */
const OWN_ORIGIN = 'ai.wembrix.voice:/'
/** Long, since a slow answer is an answer too. Whoever can't wait goes on with what was last known of the session. */
const REQUEST_TIMEOUT_MS = 30_000
const EXCHANGE_PATH = '/electron/token'

interface AuthError {
  status: number
  message?: string
  code?: string
}

/** What the service answered: `data` for a success, `error` for a refusal. */
export type AuthAnswer<T> = { data: T | null; error: null } | { data: null; error: AuthError }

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
/** When the application ends sooner, nobody has read that a change has failed, and the next start tries it again. */
const READ_WITHIN_MS = 3000
/** A service that answers reads may refuse changes for a while. */
const REMIND_AFTER_MS = MINUTE_MS
/** The service will never take such a change. */
const INVALID = 400
/** Stands in for an answer that the service can't have given, such as the page of a hotel's network. */
const NO_WORD = { data: null, error: { status: 502 } }

/** Whether the service knows no session; other refusals say nothing about it. */
export const saysSignedOut = ({ data, error }: SessionAnswer): boolean =>
  error ? error.status === 401 || error.status === 403 : !data?.user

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
  /** When the account was last told of what holds here already. */
  let lastToldAt = Number.NEGATIVE_INFINITY
  /** The choices that the account is being told of. */
  const telling = new Set<Promise<unknown>>()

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
    // A single refusal may be a gateway's slip: whoever means it says it twice.
    if (answer.error && saysSignedOut(answer)) answer = await askForSession(path)
    if (asked !== session.generation()) return readSession(path)
    if (saysSignedOut(answer)) endSession()
    else if (answer.data?.user) {
      remember(answer.data.user)
      remindAccount(path)
    }
    return answer
  }

  /** Tells the account of what an earlier run has left unsent, or a lost connection. */
  function remindAccount(path: string): void {
    const left = choices.holding()
    const isDue = telling.size === 0 && Math.abs(deps.now() - lastToldAt) > REMIND_AFTER_MS
    if (!isDue || Object.keys(left).length === 0) return
    // Only a fresh record tells whether another device has chosen something else since.
    if (path !== FRESH) return void readSession(FRESH).catch(() => {})
    lastToldAt = deps.now()
    void tellAccount(left).catch(() => {})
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
    if (known) userUpdated.emit(user)
    else authenticated.emit(user)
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

  /** Makes the choices hold on this device from now on. It is up to the caller to tell the account. */
  function choose(fields: Record<string, unknown>): void {
    const user = session.user()
    if (!user) return
    choices.add(fields)
    remember({ ...user, ...choices.holding() })
  }

  async function tellAccount(fields: Record<string, unknown>): Promise<AuthAnswer<unknown>> {
    const userId = session.user()?.id
    const readAgain = () => getSession({ disableCookieCache: true }).catch(() => null)
    let answer: AuthAnswer<unknown> = NO_WORD
    try {
      answer = await write('/update-user', fields, trusted())
    } finally {
      if (answer.error?.status === INVALID) choices.settle(fields)
      // The service may have made the change all the same, and everybody goes by what the account says.
      if (answer.error) void readAgain()
    }
    // Whoever is signing in by now must not be held up by what the person before them wrote.
    if (answer.error || session.user()?.id !== userId) return answer
    choices.settle(fields)
    // Later reads must find what was just written, and earlier ones are made again.
    reading = null
    session.renew()
    const read = await readAgain()
    const known = session.user()
    if (!read?.data?.user && known && known.id === userId)
      remember({ ...known, ...fields, ...choices.holding() })
    return answer
  }

  /** What is chosen is kept until the account has it, or whoever chose it knows that it has not. */
  async function updateUser(fields: Record<string, unknown>): Promise<AuthAnswer<unknown>> {
    choose(fields)
    const isOfDevice = areOfDevice(fields)
    if (isOfDevice) lastToldAt = deps.now()
    let answer: AuthAnswer<unknown> = NO_WORD
    const told = tellAccount(fields)
    telling.add(told)
    try {
      answer = await told
    } catch (error) {
      if (!isOfDevice) throw error
    } finally {
      telling.delete(told)
      if (answer.error) setTimeout(() => choices.giveUp(fields), READ_WITHIN_MS).unref()
    }
    // What was chosen for this device holds already, and the account hears of it later.
    return isOfDevice && answer.error?.status !== INVALID ? { data: null, error: null } : answer
  }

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

    choose,
    updateUser,
    /** The application ends: without a keychain, or on a full disk, the next start can't tell the account any more. */
    async whenTold(): Promise<void> {
      if (!session.isOnDisk()) await Promise.allSettled(telling)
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
    /** Takes any link or argument that the system hands over, and acts on those that end a sign-in. */
    async handleLink(link: string): Promise<void> {
      const token = callbackToken(link)
      if (token !== null) await authenticate(token)
    },

    /** Somebody has signed in. */
    onAuthenticated: authenticated.add,
    /** The signed-in user's record has changed. */
    onUserUpdated: userUpdated.add,
    /** The session is over. Nobody asked for that: keep the user's data. */
    onSessionEnded: sessionEnded.add,
    /** The service refused a change. */
    onError: failed.add,
  }
}

export type AuthClient = ReturnType<typeof createAuthClient>
