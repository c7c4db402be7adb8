import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import { useAnalytics } from '../analytics/use-analytics'
import { subscribeSessionInvalid } from '../api/transport'
import { useAuth } from '../session/auth'

/**
 * A session that the backend no longer knows ends here too, once for all the requests that fail together. The
 * history and the recordings stay: the same person will sign in again.
 */
export function useSessionEnd(): void {
  const { token, signOut } = useAuth()
  const { capture } = useAnalytics()
  const cache = useQueryClient()
  /** The user whose session is still good. */
  const present = useRef<string | null>(null)

  useEffect(() => {
    present.current = token ?? null
  }, [token])

  useEffect(
    () =>
      subscribeSessionInvalid(() => {
        if (!present.current) return
        present.current = null
        capture('auth_signed_out', { reason: 'session_invalidated' })
        void signOut().finally(() => cache.clear())
      }),
    [signOut, capture, cache],
  )
}
