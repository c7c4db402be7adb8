import { useCallback, useEffect, useState } from 'react'
import type {
  PermissionKind,
  PermissionStatus,
  PermissionsSnapshot,
  TalkKeyReach,
} from '../../main/ipc/schemas'
import { NO_SERVICE_TO_INSERT_WITH } from '../../shared/accessibility-service'

/** What to tell a user whom no setting can help; nothing to all others. */
export const findMissingService = (permissions: PermissionsSnapshot | null): string | undefined =>
  permissions?.platform === 'linux' && permissions.accessibility.status === 'denied'
    ? NO_SERVICE_TO_INSERT_WITH
    : undefined

/** What works in every program. */
export const TALK_BY_HAND = 'click the pill at the edge of your screen to talk, then press Ctrl+V.'
const KEY_LIMITS: Record<TalkKeyReach, string | undefined> = {
  everywhere: undefined,
  allowable: `Lets you hold a key and talk in every program. Without it, ${TALK_BY_HAND}`,
  'next-sign-in': `Sign out of your computer and in again to hold a key and talk in every program. Until then, ${TALK_BY_HAND}`,
  'extensions-off': `To hold a key and talk in every program, turn on extensions in the app "Extensions". Until then, ${TALK_BY_HAND}`,
  'kde-setting': `To hold a key and talk in every program, open "Legacy X11 App Support" in System Settings and choose "Always". Until then, ${TALK_BY_HAND}`,
  'some-programs': `Your desktop lets Wembrix hear a key only in some programs. In all others, ${TALK_BY_HAND}`,
}

/** What to tell a user whose words can be placed, but whose key isn't heard in every program. */
export function findKeyLimit(permissions: PermissionsSnapshot | null) {
  if (permissions?.accessibility.status !== 'granted') return undefined
  const text = KEY_LIMITS[permissions.talkKey]
  return text ? { text, isAllowable: permissions.talkKey === 'allowable' } : undefined
}

/** Called with what was done to get a permission, and how it stood afterwards. */
type PermissionStep = (
  action: 'request_permission' | 'open_system_settings',
  status: PermissionStatus,
) => void

/** What the system lets the application do, kept current while a screen shows it. */
export function usePermissions() {
  const [permissions, setKnown] = useState<PermissionsSnapshot | null>(null)
  const [loading, setLoading] = useState(true)
  /** The permission that the system is being asked for. */
  const [requested, setRequested] = useState<PermissionKind | null>(null)

  const setPermissions = useCallback((snapshot: PermissionsSnapshot | null | undefined) => {
    if (!snapshot) return
    setKnown(snapshot)
    setLoading(false)
  }, [])

  const loadPermissions = useCallback(async () => {
    setPermissions(await window.conveyor.app.refreshPermissions().catch(() => null))
    setLoading(false)
  }, [setPermissions])

  useEffect(() => {
    void loadPermissions()
    const onUpdated = (event: Event) =>
      setPermissions((event as CustomEvent<PermissionsSnapshot | null>).detail)
    const onVisible = () => {
      if (document.visibilityState === 'visible') void loadPermissions()
    }
    window.addEventListener('wembrix:permissions-updated', onUpdated)
    window.addEventListener('focus', loadPermissions)
    document.addEventListener('visibilitychange', onVisible)
    return () => {
      window.removeEventListener('wembrix:permissions-updated', onUpdated)
      window.removeEventListener('focus', loadPermissions)
      document.removeEventListener('visibilitychange', onVisible)
    }
  }, [loadPermissions, setPermissions])

  /** Asks the system, and leads to its settings where asking is not enough or there is nothing to ask for. */
  async function request(kind: PermissionKind, onStep: PermissionStep = () => {}): Promise<void> {
    const { app } = window.conveyor
    setRequested(kind)
    try {
      let status = permissions?.[kind].status ?? 'unknown'
      const isAsked = status !== 'granted'
      if (isAsked) {
        const answered = await app.requestPermission(kind)
        setPermissions(answered)
        status = answered?.[kind].status ?? 'unknown'
        onStep('request_permission', status)
      }
      if (!isAsked || status !== 'granted') {
        await app.openPermissionSettings(kind)
        onStep('open_system_settings', status)
      }
      await loadPermissions()
    } catch {
      // The screen goes on showing how the permission stands.
    } finally {
      setRequested(null)
    }
  }

  return { permissions, loading, loadPermissions, request, requested }
}
