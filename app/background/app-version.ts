import { useRef } from 'react'
import { captureAnalyticsEvent } from '../analytics/client'
import { useAccountInfo } from '../api/account/hooks'
import { updateUser, useInvalidateAccountInfo } from '../api/account/settings'
import { useOncePerUser } from './once-per-user'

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
  const { data: account } = useAccountInfo()
  const invalidate = useInvalidateAccountInfo()
  const stored = account ? (account.data.appVersion?.trim() ?? '') : null
  /** What this window has replaced already. A device with another version would do the same, in turn with this one. */
  const replaced = useRef(new Set<string>())

  useOncePerUser(async (userUid) => {
    const version = `${userUid}:${stored}`
    if (replaced.current.has(version)) return true
    const { ok, updated } = await syncUserAppVersion({ currentAppVersion: stored })
    if (updated) {
      replaced.current.add(version)
      void invalidate()
    }
    return ok
  }, stored)
}
