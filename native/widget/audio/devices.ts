// Microphones by the names that the main window lists them under: both come from the same device monitor.

import Gst from 'gi://Gst?version=1.0'
import type { Native } from '../native'

let monitor: Native

function listMicrophones(): Native[] {
  if (!monitor) {
    monitor = Gst.DeviceMonitor.new()
    monitor.add_filter('Audio/Source', null)
    monitor.start()
  }
  return monitor.get_devices()
}

export const isAnyConnected = (): boolean => listMicrophones().length > 0

/** The source for that microphone, or null when no connected one has the name. */
export function findMicrophone(label: string): Native {
  const device = listMicrophones().find((device) => device.get_display_name() === label)
  return device?.create_element(null) ?? null
}
