import { useEffect } from 'react'
import type { PermissionKind, PermissionsSnapshot } from '../../../../main/ipc/schemas'
import { findMissingService, usePermissions } from '../../../dictation/permissions'

const NEEDED = ['microphone', 'accessibility'] as const
const POLL_MS = 1000

/** Tells how a permission stands; one that this desktop does not know is not needed. */
export function permissionState(permissions: PermissionsSnapshot | null, kind: PermissionKind) {
  const status = permissions?.[kind].status
  return status === 'granted' ? 'granted' : status === 'unsupported' ? 'unneeded' : 'missing'
}

/** The permissions as they stand, and the way to get them. */
export function usePermissionRequests(isShown: boolean) {
  const { permissions, loading, loadPermissions, request, requested } = usePermissions()

  // Permissions are granted in a window of the system, which does not tell this one.
  useEffect(() => {
    if (!isShown) return
    const poll = setInterval(loadPermissions, POLL_MS)
    return () => clearInterval(poll)
  }, [isShown, loadPermissions])

  return {
    permissions,
    isLoading: loading,
    busyKind: requested,
    request,
    isSatisfied: NEEDED.every(
      (kind) =>
        permissionState(permissions, kind) !== 'missing' ||
        (kind === 'accessibility' && findMissingService(permissions)),
    ),
  }
}
