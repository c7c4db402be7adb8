// How often each style was used in each application, kept in step with the account: this device sends what it has
// counted and takes over the account's list.

import { useEffect, useEffectEvent } from 'react'
import type { ApiFetch } from '../../../shared/backend/request'
import { settings } from '../../../shared/build-settings'
import { useAuth } from '../../api/session/auth'
import { resolveSyncUidPreferAccount, useOncePerUser, useSyncUser } from '../once-per-user'
import { logAppPackagesSync } from './log'
import { shouldSkipHydrateAfterPostFailure, syncAppPackagesToBackend } from './send'
import { hydrateUserAppPackagesFromBackend } from './take-over'

/**
 * Five minutes.
 */
const SYNC_INTERVAL_MS = 300_000

/**
 * Pushes and then pulls once for each sign-in, and afterwards only pushes, on a timer. The
 * account's list is therefore taken over at sign-in and not during regular work.
 */
export function useAppPackagesSync(): void {
  const { apiFetch } = useAuth()
  useOncePerUser(async (userUid, isCurrent) => {
    // Must come before the takeover, which replaces the local rows: counts that had not been sent
    // would be lost.
    const pushed = await syncAppPackagesToBackend({ apiFetch, userUid })
    logAppPackagesSync('before sign-in hydrate: local database → POST /user/app-packages', {
      resolvedUid: userUid,
      ...pushed,
    })
    if (!pushed.ok && shouldSkipHydrateAfterPostFailure(pushed.error)) {
      const { error } = pushed
      logAppPackagesSync('GET /user/app-packages (sign-in hydrate) skipped after POST failure', { error })
      // Reports the attempt as failed, so that the whole sequence, push included, is tried again
      // later.
      return false
    }
    logAppPackagesSync('GET /user/app-packages (sign-in hydrate) start', { resolvedUid: userUid })
    // The check is handed on because the user may change while the answer is on its way.
    const { ok, count, error } = await hydrateUserAppPackagesFromBackend({ apiFetch, userUid, isCurrent })
    if (isCurrent()) {
      if (ok) logAppPackagesSync('GET /user/app-packages (sign-in hydrate) done', { count })
      else logAppPackagesSync('GET /user/app-packages (sign-in hydrate) failed', { error })
    }
    return ok
  })
  useRegularPush(apiFetch)
}

function useRegularPush(apiFetch: ApiFetch): void {
  const { token, cachedUserId, isFetched } = useSyncUser()
  // As an effect event this sees the latest account and `apiFetch` at each tick, so the timer need
  // not restart when they change.
  const push = useEffectEvent(async () => {
    const userUid = await resolveSyncUidPreferAccount(cachedUserId, token)
    if (!userUid) {
      logAppPackagesSync('tick skipped (no uid after fetchAccountInfo + token)', {
        accountInfoFetched: isFetched,
        hasAccountUserId: Boolean(cachedUserId),
      })
      return
    }
    // A local look first, so that a quiet device makes no request for usage.
    if (!(await window.conveyor.db.hasDirtyToneUsageForSync(userUid))) return
    logAppPackagesSync('tick: POST dirty rows')
    logAppPackagesSync('tick result', await syncAppPackagesToBackend({ apiFetch, userUid }))
  })

  useEffect(() => {
    if (!token) {
      logAppPackagesSync('interval not started', {
        hasToken: false,
        hasBackend: Boolean(settings.backendUrl.trim()),
      })
      return
    }
    logAppPackagesSync('interval started', {
      intervalMs: SYNC_INTERVAL_MS,
      intervalSec: SYNC_INTERVAL_MS / 1000,
      note: 'POST /user/app-packages only on this timer when rows are dirty (no flush on quit/logout)',
    })
    // Belongs to one run of the effect: a new token starts with a fresh flag, even if a push for
    // the previous one is still open.
    let isRunning = false
    const tick = () => {
      // A push that takes longer than the interval makes the next tick drop out rather than
      // overlap. Its rows wait for a later tick.
      if (isRunning) {
        const nextTickMs = SYNC_INTERVAL_MS
        logAppPackagesSync('tick skipped (previous sync still in flight)', { nextTickMs })
        return
      }
      isRunning = true
      // The flag is cleared after a failure too; otherwise one error would make the timer skip
      // each later tick.
      void push()
        .catch(() => {})
        .finally(() => {
          isRunning = false
        })
    }
    // The first tick comes only after a full interval, as the sign-in sequence above covers the
    // start.
    const timer = setInterval(tick, SYNC_INTERVAL_MS)
    return () => clearInterval(timer)
  }, [token])
}
