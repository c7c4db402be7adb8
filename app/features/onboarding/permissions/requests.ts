import { useEffect, useState } from 'react'
import type { PermissionsSnapshot } from '../../../../main/ipc/schemas'
import { usePermissions } from '../../../dictation/permissions'

export type PermissionKind = 'microphone' | 'accessibility'

const POLL_MS = 1000

/** A desktop that does not know a permission needs none. */
export function permissionState(permissions: PermissionsSnapshot | null, kind: PermissionKind) {
  const status = permissions?.[kind].status
  return status === 'granted' ? 'granted' : status === 'unsupported' ? 'unneeded' : 'missing'
}

/** The permissions as they stand, and the way to get them. */
export function usePermissionRequests(isShown: boolean) {
  const { permissions, loading, loadPermissions, setPermissions } = usePermissions()
  const [busyKind, setBusyKind] = useState<PermissionKind | null>(null)

  // They are granted in another window, which tells nobody.
  useEffect(() => {
    if (!isShown) return
    const poll = setInterval(loadPermissions, POLL_MS)
    return () => clearInterval(poll)
  }, [isShown, loadPermissions])

  async function request(kind: PermissionKind): Promise<void> {
    const { app } = window.conveyor
    setBusyKind(kind)
    try {
      let known = permissions
      if (permissionState(known, kind) === 'missing') {
        known = await app.requestPermission(kind)
        setPermissions(known)
        if (permissionState(known, kind) !== 'granted') await app.openPermissionSettings(kind)
      } else await app.openPermissionSettings(kind)
      await loadPermissions()
    } catch {
      // The cards go on showing how things stand.
    } finally {
      setBusyKind(null)
    }
  }

  return {
    permissions,
    isLoading: loading,
    busyKind,
    request,
    isSatisfied:
      permissionState(permissions, 'microphone') !== 'missing' &&
      permissionState(permissions, 'accessibility') !== 'missing',
  }
}
