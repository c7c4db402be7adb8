import { type AuthClient, type SessionUser, saysSignedOut } from './client'

/** How long somebody in front of the screen waits for the service when it is known who was signed in. */
const PATIENCE_MS = 2000
const PATIENCE_WITHOUT_USER_MS = 10_000

export interface SessionCheck {
  /** "unknown": the service gave no verdict. Whoever was signed in still is. */
  status: 'valid' | 'invalid' | 'unknown'
  /** Absent without a user. */
  emailVerified?: boolean
}

type AuthReads = Pick<AuthClient, 'getCookie' | 'getSession' | 'getKnownUser' | 'onAuthenticated'>

/** What core and window need to know of the session. Only an answer that says so ends the session. */
export function createSessionCheck(auth: AuthReads) {
  /** At the start nobody waits: the application opens for whoever was signed in, and corrects that if it has to. */
  let isStarting = true
  const started = () => {
    isStarting = false
  }
  auth.onAuthenticated(started)

  function patience(): number {
    if (!auth.getKnownUser()) return PATIENCE_WITHOUT_USER_MS
    return isStarting ? 0 : PATIENCE_MS
  }

  /** Who is signed in: by the service's answer, or as it last said. Never fails. */
  async function findUser(options?: { disableCookieCache: boolean }) {
    const read = auth.getSession(options).finally(started)
    const answer = await Promise.race([read, pause(patience())]).catch(() => null)
    if (answer && saysSignedOut(answer)) return { status: 'invalid', user: null } as const
    if (answer?.data?.user) return { status: 'valid', user: answer.data.user } as const
    if (!auth.getCookie()) return { status: 'invalid', user: null } as const
    return { status: 'unknown', user: auth.getKnownUser() } as const
  }

  /** Null when signed out; rejects while nobody can tell. */
  async function fetchUser(options?: { disableCookieCache: boolean }): Promise<SessionUser | null> {
    const { status, user } = await findUser(options)
    if (status === 'unknown' && !user) throw new Error('session request failed (network)')
    return user
  }

  return {
    async checkSession(): Promise<SessionCheck> {
      const { status, user } = await findUser()
      return { status, ...(user && { emailVerified: user.emailVerified === true }) }
    },
    fetchUser,
    /** The user's record as it is now, past the service's cache. */
    fetchSessionUser: () => fetchUser({ disableCookieCache: true }),
  }
}

export type SessionCheckOperations = ReturnType<typeof createSessionCheck>

const pause = (ms: number) => new Promise<null>((done) => setTimeout(done, ms, null).unref())
