/*
 * Passes on how the permissions stand and reports to analytics when one is granted that was not
 * before. Each new permissions object is compared with the statuses seen last, which sit in a ref
 * so that noting them causes no render. A press notes its time before it asks the system, and the
 * effect later measures from there.
 */
import { useEffect, useRef } from 'react'
import type { PermissionKind, PermissionStatus } from '../../../../main/ipc/schemas'
import { useAnalytics } from '../../../analytics/use-analytics'
import { usePermissions } from '../../../dictation/permissions'

export const PERMISSION_KINDS = ['microphone', 'accessibility', 'speech'] as const

/** Tells how each permission stands, and what a press on its switch does: only the system can change it. */
export function usePermissionSwitches() {
  const { permissions, loading, request, requested } = usePermissions()
  const { capture } = useAnalytics()
  const lastStatus = useRef<Partial<Record<PermissionKind, PermissionStatus>>>({})
  const pressedAt = useRef<Partial<Record<PermissionKind, number>>>({})

  useEffect(() => {
    if (!permissions) return
    for (const kind of PERMISSION_KINDS) {
      const before = lastStatus.current[kind]
      const { status } = permissions[kind]
      lastStatus.current[kind] = status
      // The first status seen is only a starting point, so a permission that was granted all along
      // reports nothing.
      if (status !== 'granted' || !before || before === 'granted') continue
      const pressed = pressedAt.current[kind]
      // Each press is measured once. Pressed at 1000 and seen granted at 5000 gives 4000 ms; a
      // later recovery without a press has no time and is reported as not prompted.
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
    pressedAt.current[kind] = Date.now()
    await request(kind, (action, status) =>
      capture('permission_changed', { permission: kind, action, status, surface: 'settings' }),
    )
  }
  return { permissions, loading, running: requested, press }
}
