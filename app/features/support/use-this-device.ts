import { useEffect, useMemo, useState } from 'react'
import type { DeviceInfo } from '../../../main/ipc/schemas'
import { useConveyor } from '../../api/conveyor'
import { buildThisDeviceMetadata, type DeviceMetadata } from './device'

/** Describes this computer, in more detail once the core has answered. */
export function useThisDevice({ withHardware = false } = {}): DeviceMetadata {
  const app = useConveyor('app')
  const [version, setVersion] = useState<string | null>(null)
  const [device, setDevice] = useState<DeviceInfo | null>(null)
  useEffect(() => {
    let isShown = true
    app?.version().then(
      (answer) => isShown && setVersion(answer),
      () => {},
    )
    if (withHardware) {
      app?.getDeviceInfo().then(
        (answer) => isShown && setDevice(answer),
        () => {},
      )
    }
    return () => {
      isShown = false
    }
  }, [app, withHardware])
  return useMemo(() => buildThisDeviceMetadata(version, device), [version, device])
}
