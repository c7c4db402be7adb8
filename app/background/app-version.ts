import { useEffect, useRef } from 'react'
import { captureAnalyticsEvent } from '../analytics/client'
import { useAccountInfo } from '../api/account/hooks'
import { updateUser, useInvalidateAccountInfo } from '../api/account/settings'
import { useAuth } from '../api/session/auth'

interface AppVersionSyncResult {
  ok: boolean
  updated: boolean
  installedAppVersion: string | null
  message?: string
}

/** Records on the account which version of the application is installed. */
export async function syncUserAppVersion({
  currentAppVersion,
  force = false,
}: {
  currentAppVersion?: string | null
  force?: boolean
}): Promise<AppVersionSyncResult> {
  const answer = await window.conveyor.app.version().catch(() => '')
  const installedAppVersion = answer?.trim() || null
  if (!installedAppVersion) return { ok: true, updated: false, installedAppVersion }

  const stored = currentAppVersion?.trim() ?? ''
  if (!force && stored === installedAppVersion) return { ok: true, updated: false, installedAppVersion }
  if (stored && stored !== installedAppVersion) {
    captureAnalyticsEvent('app_updated', { from_version: stored, to_version: installedAppVersion })
  }
  // The backend reads both spellings.
  const { ok, message } = await updateUser({
    appVersion: installedAppVersion,
    AppVersion: installedAppVersion,
  })
  return { ok, updated: ok, installedAppVersion, ...(!ok && { message }) }
}

export function useSyncUserAppVersion(): void {
  const { isAuthenticated } = useAuth()
  const { data: account } = useAccountInfo()
  const invalidate = useInvalidateAccountInfo()
  const lastKey = useRef<string | null>(null)
  const userId = account?.user.id
  const stored = account?.data.appVersion?.trim() ?? ''

  useEffect(() => {
    if (!isAuthenticated || !userId) {
      lastKey.current = null
      return
    }
    const key = `${userId}:${stored}`
    if (lastKey.current === key) return
    lastKey.current = key
    let current = true
    void syncUserAppVersion({ currentAppVersion: stored }).then(({ ok, updated }) => {
      if (!current) return
      if (updated) void invalidate()
      else if (!ok) lastKey.current = null
    })
    return () => {
      current = false
    }
  }, [isAuthenticated, userId, stored, invalidate])
}
