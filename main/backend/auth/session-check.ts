import { type AuthClient, type SessionUser, saysSignedOut } from './client'

export type SessionCheck = { status: 'valid'; emailVerified: boolean } | { status: 'invalid' | 'unknown' }

/** What the core needs to know of the session, for callers that can't do anything about an error. */
export function createSessionCheck(auth: Pick<AuthClient, 'getCookie' | 'getSession'>) {
  /** No verdict came: a stored session may still be good. */
  const unreachable = (): SessionCheck => ({ status: auth.getCookie() ? 'unknown' : 'invalid' })

  return {
    /** Never fails. */
    async checkSession(): Promise<SessionCheck> {
      try {
        const answer = await auth.getSession()
        if (saysSignedOut(answer)) return { status: 'invalid' }
        if (answer.error) return unreachable()
        return { status: 'valid', emailVerified: answer.data?.user?.emailVerified === true }
      } catch {
        return unreachable()
      }
    },

    /** The user's record as just written, null when signed out; rejects when there is no verdict. */
    async fetchSessionUser(): Promise<SessionUser | null> {
      const answer = await auth.getSession({ disableCookieCache: true }).catch(() => {
        throw new Error('session request failed (network)')
      })
      if (saysSignedOut(answer)) return null
      if (answer.error) throw new Error(`session request failed (${answer.error.status})`)
      return answer.data?.user ?? null
    },
  }
}

export type SessionCheckOperations = ReturnType<typeof createSessionCheck>
