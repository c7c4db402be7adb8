import { createHash, randomBytes } from 'node:crypto'

const CLIENT_ID = 'wembrix-voice'
const CALLBACK = 'ai.wembrix.voice://auth/callback#token='
/** Clicks on "Continue with browser" whose page may still be open. */
const MAX_PENDING = 10

export interface SignInCode {
  token: string
  state: string
  code_verifier: string
}

/**
 * Signing in by the user's browser. Only a link that answers a sign-in begun here is accepted: its state finds
 * the verifier, and without the verifier its code is worthless. Both are what keeps a foreign link from signing
 * the user in to somebody else's account.
 */
export function createBrowserSignIn(webSiteUrl: string) {
  const verifiers = new Map<string, string>()

  return {
    /** The address of the sign-in page for a new attempt. */
    begin(): string {
      const state = randomBytes(16).toString('base64url')
      const verifier = randomBytes(32).toString('base64url')
      verifiers.set(state, verifier)
      const [oldest] = verifiers.keys()
      if (verifiers.size > MAX_PENDING) verifiers.delete(oldest!)

      const url = new URL(`${webSiteUrl}/sign-in`)
      url.searchParams.set('client_id', CLIENT_ID)
      url.searchParams.set('code_challenge', createHash('sha256').update(verifier).digest('base64url'))
      url.searchParams.set('state', state)
      return url.toString()
    },

    /** What the callback's token is worth; null when it answers no attempt, or one that was answered already. */
    redeem(token: string): SignInCode | null {
      const code = parseToken(token)
      const verifier = code && verifiers.get(code.state)
      if (!verifier) return null
      verifiers.delete(code.state)
      return { token: code.identifier, state: code.state, code_verifier: verifier }
    },

    /** Makes a code good once more that never reached the service. */
    restore({ state, code_verifier }: SignInCode): void {
      verifiers.set(state, code_verifier)
    },
  }
}

/** The token of a link by which the browser returns to the application, or null for any other link. */
export const callbackToken = (link: string): string | null =>
  link.startsWith(CALLBACK) ? link.slice(CALLBACK.length) : null

function parseToken(token: string): { identifier: string; state: string } | null {
  try {
    const code = JSON.parse(Buffer.from(decodeURIComponent(token), 'base64url').toString())
    return typeof code.identifier === 'string' && typeof code.state === 'string' ? code : null
  } catch {
    return null
  }
}
