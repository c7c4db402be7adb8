/*
 * Gives the React tree one session and keeps it in step with what happens to the window. The
 * provider builds the session from functions of the window, the query client and analytics, then
 * passes its state and actions down as a context value. Focus, visibility, connection and the
 * pushes of the auth client lead to new checks or new users. A user's record goes into the account
 * cache before the token changes, so both tell of the same person. The provider needs a query
 * client above it.
 */
import { useQueryClient } from '@tanstack/react-query'
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { normalizeAccountInfo } from '../../../shared/account/info'
import type { ApiFetch } from '../../../shared/backend/request'
import { useAnalytics } from '../../analytics/use-analytics'
import { fetchAccountInfo } from '../account/info'
import { userKeys } from '../account/keys'
import { shareEqualWrites } from '../equal-writes'
import { isFresh } from '../freshness'
import { apiFetch } from '../transport'
import { createOwnFetch } from './own-fetch'
import { createSession, type Session, type SessionState } from './session'

export interface AuthContextValue extends SessionState {
  isAuthenticated: boolean
  apiFetch: ApiFetch
  signOut(): Promise<void>
  markOnboarded(): void
  completeOnboarding(): Promise<void>
  /** Asks anew who is signed in; the value itself is not used. */
  setToken(token: string | null): void
  revalidate(options?: { silent?: boolean }): Promise<void>
}

export const AuthContext = createContext<AuthContextValue | null>(null)

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext)
  if (!value) throw new Error('useAuth must be used within AuthProvider')
  return value
}

export function AuthProvider({ children }: { children: ReactNode }) {
  const { capture } = useAnalytics()
  const cache = useQueryClient()
  // The initializer runs once per mount, so the session keeps its identity over renders and the
  // effect that depends on it does not subscribe anew. It also keeps the cache and capture of the
  // first render.
  const [session] = useState(() =>
    createSession({
      getUser: async () => (await window.getUser?.()) ?? null,
      // Without an auth bridge this gives undefined, which the session takes as "invalid": the
      // user counts as signed out and no retry is planned.
      getSessionStatus: async () => window.conveyor.auth?.authSessionStatus(),
      signOutClient: async () => window.signOut?.(),
      signOutCore: async () => window.conveyor.auth?.authSignOut(),
      isAccountVerified: async () => (await fetchAccountInfo())?.user.emailVerified === true,
      showWidget: async () => window.conveyor.app.showWidget(),
      onUser: (record) => cache.setQueryData(userKeys.accountInfo(), normalizeAccountInfo(record)),
      capture,
    }),
  )
  useSessionEvents(session)

  const state = session.use()
  const { token } = state
  // The check compares with the live state and not with the rendered one. A fetch made for "ada"
  // therefore refuses as soon as the session holds "noah" or null, even before React has rendered
  // again. Without a token there is nobody to bind to, and requests go out unchecked.
  const ownFetch = useMemo(
    () => (token ? createOwnFetch(() => session.getState().token === token) : shareEqualWrites(apiFetch)),
    [token, session],
  )
  const value = useMemo(
    (): AuthContextValue => ({
      ...state,
      isAuthenticated: Boolean(token),
      apiFetch: ownFetch,
      signOut: session.signOut,
      markOnboarded: session.markOnboarded,
      completeOnboarding: async () => session.markOnboarded(),
      setToken: () => void session.refreshSession({ silent: true }),
      revalidate: session.refreshSession,
    }),
    [state, token, ownFetch, session],
  )
  return <AuthContext value={value}>{children}</AuthContext>
}

function useSessionEvents(session: Session): void {
  const cache = useQueryClient()
  useEffect(() => {
    void session.refreshSession()

    const refetchStale = () => void cache.refetchQueries({ type: 'active', stale: true })
    let checkedAt = Date.now()
    const checkSilently = () => {
      // Noted before the answer arrives, so that a second focus shortly afterwards does not start
      // another check.
      checkedAt = Date.now()
      void session.refreshSession({ silent: true })
    }
    const onFocus = () => {
      refetchStale()
      // Another device may have changed the account's settings since.
      if (!isFresh(checkedAt)) checkSilently()
    }
    const onVisibility = () => {
      // The event also fires when the window gets hidden, and nothing needs to be fetched then.
      if (document.visibilityState !== 'visible') return
      checkSilently()
      refetchStale()
    }
    const onOnline = () => {
      checkSilently()
      refetchStale()
    }
    window.addEventListener('online', onOnline)
    window.addEventListener('focus', onFocus)
    document.addEventListener('visibilitychange', onVisibility)
    const pushes = [
      window.onAuthenticated?.(session.onAuthenticated),
      window.onUserUpdated?.(session.onUserUpdated),
      window.onAuthError?.(session.onAuthError),
    ]
    return () => {
      // Drops a retry that is still waiting, which would otherwise ask on after the provider is
      // gone.
      session.stop()
      window.removeEventListener('online', onOnline)
      window.removeEventListener('focus', onFocus)
      document.removeEventListener('visibilitychange', onVisibility)
      for (const unsubscribe of pushes) unsubscribe?.()
    }
  }, [session, cache])
}
