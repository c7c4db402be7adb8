import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useAnalytics } from '../analytics/use-analytics'
import { useAuth } from '../api/session/auth'
import { subscribeSessionInvalid } from '../api/transport'

/**
 * A refused request may mean that the session is over, or only that a route is mistaken: the core is asked, once for
 * all the requests that fail together. When the session ends here, the history and the recordings stay: the same
 * person will sign in again.
 */
export function useSessionEnd(): void {
  const { token, revalidate } = useAuth()
  const { capture } = useAnalytics()
  const cache = useQueryClient()

  useEffect(() => {
    if (!token) return
    let isAsking = false
    return subscribeSessionInvalid(async () => {
      if (isAsking) return
      isAsking = true
      const status = await window.conveyor.auth.authSessionStatus().catch(() => 'unknown')
      isAsking = false
      if (status !== 'invalid') return
      capture('auth_signed_out', { reason: 'session_invalidated' })
      await revalidate({ silent: true })
      cache.clear()
    })
  }, [token, revalidate, capture, cache])
}
