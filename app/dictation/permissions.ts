import { useCallback, useEffect, useState } from 'react'
import type { PermissionsSnapshot } from '../../main/ipc/schemas'

/** What the system lets the application do, kept current while a screen shows it. */
export function usePermissions() {
  const [permissions, setKnown] = useState<PermissionsSnapshot | null>(null)
  const [loading, setLoading] = useState(true)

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

  return { permissions, loading, loadPermissions, setPermissions }
}
