import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useAuth } from '../api/session/auth'
import { subscribeSessionInvalid } from '../api/transport'

/**
 * Ends the session in this window when the backend has. A refused request may mean that the session is over, or only
 * that a route is mistaken: the core is asked, once for all requests that fail together. When the session ends here,
 * the history and the recordings stay, because the same person will sign in again.
 */
export function useSessionEnd(): void {
  const { token, revalidate } = useAuth()
  const cache = useQueryClient()

  useEffect(() => {
    if (!token) return
    let isAsking = false
    const unsubscribe = subscribeSessionInvalid(async () => {
      if (isAsking) return
      isAsking = true
      await revalidate({ silent: true })
      isAsking = false
    })
    return () => {
      unsubscribe()
      cache.clear()
    }
  }, [token, revalidate, cache])
}
