import { useEffect, useRef, useState } from 'react'
import type { PermissionKind, PermissionStatus } from '../../../../main/ipc/schemas'
import { useAnalytics } from '../../../analytics/use-analytics'
import { usePermissions } from '../../../dictation/permissions'

export const PERMISSION_KINDS = ['microphone', 'accessibility', 'speech'] as const

/** How each permission stands, and what a press on its switch does: nobody but the system can change it. */
export function usePermissionSwitches() {
  const { permissions, loading, loadPermissions, setPermissions } = usePermissions()
  const { capture } = useAnalytics()
  const [running, setRunning] = useState<PermissionKind | null>(null)
  const lastStatus = useRef<Partial<Record<PermissionKind, PermissionStatus>>>({})
  const pressedAt = useRef<Partial<Record<PermissionKind, number>>>({})

  useEffect(() => {
    if (!permissions) return
    for (const kind of PERMISSION_KINDS) {
      const before = lastStatus.current[kind]
      const { status } = permissions[kind]
      lastStatus.current[kind] = status
      if (status !== 'granted' || !before || before === 'granted') continue
      const pressed = pressedAt.current[kind]
      delete pressedAt.current[kind]
      capture('permission_changed', {
        permission: kind,
        action: 'recovered',
        status,
        previous_status: before,
        ...(pressed !== undefined && { time_to_recover_ms: Date.now() - pressed }),
        prompted: pressed !== undefined,
        surface: 'settings',
      })
    }
  }, [permissions, capture])

  async function press(kind: PermissionKind): Promise<void> {
    const { app } = window.conveyor
    const tell = (action: string, status: PermissionStatus) =>
      capture('permission_changed', { permission: kind, action, status, surface: 'settings' })
    setRunning(kind)
    pressedAt.current[kind] = Date.now()
    try {
      let status = permissions?.[kind].status ?? 'unknown'
      if (status !== 'granted') {
        const snapshot = await app.requestPermission(kind)
        setPermissions(snapshot)
        status = snapshot?.[kind].status ?? 'unknown'
        tell('request_permission', status)
        if (status !== 'granted') {
          await app.openPermissionSettings(kind)
          tell('open_system_settings', status)
        }
      } else {
        await app.openPermissionSettings(kind)
        tell('open_system_settings', status)
      }
      await loadPermissions()
    } catch {
      // The switches go on showing how things stand.
    } finally {
      setRunning(null)
    }
  }
  return { permissions, loading, running, press }
}
