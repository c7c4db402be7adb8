import type { Endpoint } from './endpoint'

/** The user's record as the auth service gives it; only its id is certain. */
export type AuthUser = { id: string } & Record<string, unknown>

/** Where the browser leads after signing in. */
export interface BrowserSignIn {
  callbackURL?: string
  newUserCallbackURL?: string
  errorCallbackURL?: string
  [option: string]: unknown
}

/** The page's functions of the auth client, on channels of its own that the client's core half serves. */
export function createAuthClient({ invoke, on, off }: Endpoint) {
  const subscribe =
    <T>(channel: string) =>
    (callback: (value: T) => void) => {
      const hear = (value: unknown) => callback(value as T)
      on(channel, hear)
      return () => off(channel, hear)
    }

  return {
    getUser: () => invoke('better-auth:getUser') as Promise<AuthUser | null>,
    requestAuth: (options?: BrowserSignIn) => invoke('better-auth:requestAuth', options) as Promise<void>,
    signOut: () => invoke('better-auth:signOut') as Promise<void>,
    authenticate: (result: { token: string }) => invoke('better-auth:authenticate', result) as Promise<void>,
    onAuthenticated: subscribe<AuthUser>('better-auth:authenticated'),
    onUserUpdated: subscribe<AuthUser>('better-auth:user-updated'),
    onAuthError: subscribe<unknown>('better-auth:error'),
  }
}
