// Microphones by the names that the main window lists them under: both come from the same device monitor.

import Gst from 'gi://Gst?version=1.0'
import type { Native } from '../native'

let monitor: Native

/** The source for that microphone, or null when no connected one has the name. */
export function findMicrophone(label: string): Native {
  if (!monitor) {
    monitor = Gst.DeviceMonitor.new()
    monitor.add_filter('Audio/Source', null)
    monitor.start()
  }
  const device = monitor.get_devices().find((device: Native) => device.get_display_name() === label)
  return device?.create_element(null) ?? null
}
