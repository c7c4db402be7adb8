/*
 * Builds the description of this computer from the app version and, if asked for, the device info,
 * and builds it anew when either arrives.
 */
import { useEffect, useMemo, useState } from 'react'
import type { DeviceInfo } from '../../../main/ipc/schemas'
import { useConveyor } from '../../api/conveyor'
import { useAppVersion } from '../../api/updates/app-version'
import { buildThisDeviceMetadata, type DeviceMetadata } from './device'

/** Describes this computer, in more detail once the core has answered. */
export function useThisDevice({ withHardware = false } = {}): DeviceMetadata {
  const app = useConveyor('app')
  const version = useAppVersion() ?? null
  const [device, setDevice] = useState<DeviceInfo | null>(null)
  useEffect(() => {
    // A failed call is swallowed: `device` stays null and the description just has less detail.
    if (withHardware) app?.getDeviceInfo().then(setDevice, () => {})
  }, [app, withHardware])
  return useMemo(() => buildThisDeviceMetadata(version, device), [version, device])
}
