import { onlineManager } from '@tanstack/react-query'
import { useCallback, useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react'
import { toBackendUserUid } from '../../shared/account/uid'
import { settings } from '../../shared/build-settings'
import { useAccountInfo } from '../api/account/hooks'
import { fetchAccountInfo } from '../api/account/info'
import { useAuth } from '../api/session/auth'

/**
 * Whose data is to be synchronised; empty when nobody is signed in. The account as it was read last may still be that
 * of the user before, and counts only when it belongs to the signed-in one.
 */
export async function resolveSyncUidPreferAccount(
  cachedUserId: string | null | undefined,
  token: string | null | undefined,
): Promise<string> {
  const signedIn = toBackendUserUid(token)
  if (!signedIn || toBackendUserUid(cachedUserId) === signedIn) return signedIn
  const account = await fetchAccountInfo().catch(() => null)
  return toBackendUserUid(account?.user.id) || signedIn
}

/** What is known of the signed-in user; it changes when the account arrives a moment after the sign-in. */
export function useSyncUser() {
  const { token } = useAuth()
  const { data: account, isFetched } = useAccountInfo()
  const isActive = Boolean(token && settings.backendUrl.trim())
  return { token: isActive ? token : null, cachedUserId: account?.user.id, isFetched }
}

export const useIsBackendInReach = () =>
  useSyncExternalStore(onlineManager.subscribe, () => onlineManager.isOnline())

/**
 * Does something once for each signed-in user of this window, and again when `occasion` changes; nothing while that is
 * null. What failed is tried again when more is known of the account, when an outage is over, or in the next window.
 * `work` tells whether it succeeded. Gives the operation that tries it again at once.
 */
export function useOncePerUser(
  work: (userUid: string, isCurrent: () => boolean) => Promise<boolean>,
  occasion: string | null = '',
): () => void {
  const { token, cachedUserId, isFetched } = useSyncUser()
  const isInReach = useIsBackendInReach()
  const lastAttempt = useRef<{ marker: string; success: Promise<boolean> } | null>(null)
  const run = useEffectEvent(work)
  const [wishes, setWishes] = useState(0)
  const wishesHeard = useRef(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a fetched account, even without an id, is a reason to try again.
  useEffect(() => {
    const isWished = wishes > wishesHeard.current
    wishesHeard.current = wishes
    if (!token || occasion === null || !(isInReach || isWished)) return
    let isLatest = true
    const start = async () => {
      const userUid = await resolveSyncUidPreferAccount(cachedUserId, token)
      const marker = `${token}:${userUid}:${occasion}`
      // The account mostly arrives while the first attempt is under way, and that attempt is enough.
      const before = lastAttempt.current
      if (before?.marker === marker && (await before.success)) return
      if (!userUid || !isLatest) return
      const isCurrent = () => lastAttempt.current?.marker === marker
      lastAttempt.current = { marker, success: run(userUid, isCurrent).catch(() => false) }
    }
    void start()
    return () => {
      isLatest = false
    }
  }, [token, cachedUserId, isFetched, isInReach, wishes, occasion])

  useEffect(() => {
    if (!token) return
    return () => {
      lastAttempt.current = null
    }
  }, [token])

  return useCallback(() => setWishes((before) => before + 1), [])
}
