import { useEffect, useEffectEvent, useRef } from 'react'
import { toBackendUserUid } from '../../shared/account/uid'
import { settings } from '../../shared/build-settings'
import { useAccountInfo } from '../api/account/hooks'
import { fetchAccountInfo } from '../api/account/info'
import { useAuth } from '../api/session/auth'

/**
 * Whose rows are to be synchronised; empty when nobody's. The account as last read may still be that of the user
 * before: it counts only when it is the signed-in one's.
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

/**
 * Does something once for each signed-in user of this window. What failed is tried again when more is known of the
 * account, or in the next window. `work` tells whether it succeeded.
 */
export function useOncePerUser(work: (userUid: string, isCurrent: () => boolean) => Promise<boolean>): void {
  const { token, cachedUserId, isFetched } = useSyncUser()
  const doneFor = useRef<string | null>(null)
  const run = useEffectEvent(work)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a fetched account, even without an id, is a reason to try again.
  useEffect(() => {
    if (!token) {
      doneFor.current = null
      return
    }
    let current = true
    const isCurrent = () => current
    const start = async () => {
      const userUid = await resolveSyncUidPreferAccount(cachedUserId, token)
      const marker = `${token}:${userUid}`
      if (!userUid || !current || doneFor.current === marker) return
      if ((await run(userUid, isCurrent)) && current) doneFor.current = marker
    }
    void start()
    return () => {
      current = false
    }
  }, [token, cachedUserId, isFetched])
}
