// The window that the desktop calls active, with what its program says about it.

import Gdk from 'gi://Gdk?version=3.0'
import GdkX11 from 'gi://GdkX11?version=3.0'
import type { Native } from '../native'
import type { Box } from '../ui/paint'

export interface ActiveWindow {
  id: number
  pid: number | null
  /** The class of its program's windows: "Firefox", "Gnome-terminal". */
  windowClass: string
  title: string
  place: Box
  focus(timestamp: number): void
}

const LONGEST_PROPERTY = 4096

export function activeWindow(): ActiveWindow | null {
  const screen = Gdk.Screen.get_default()
  // It may close at any moment; without the trap the answer to a late question would end this program.
  Gdk.error_trap_push()
  try {
    const window = screen.get_active_window()
    if (!(window instanceof GdkX11.X11Window)) return null
    const { x, y, width, height } = window.get_frame_extents()
    return {
      id: window.get_xid(),
      pid: readNumber(window, '_NET_WM_PID'),
      windowClass: readText(window, 'WM_CLASS', 'STRING').split('\0')[1] ?? '',
      title: readText(window, '_NET_WM_NAME', 'UTF8_STRING') || readText(window, 'WM_NAME', 'STRING'),
      place: { x, y, width, height },
      focus: (timestamp) => window.focus(timestamp),
    }
  } finally {
    Gdk.error_trap_pop_ignored()
  }
}

function readProperty(window: Native, name: string, type: string): Uint8Array | null {
  const atom = (text: string) => Gdk.atom_intern(text, false)
  const [found, , , data] = Gdk.property_get(window, atom(name), atom(type), 0, LONGEST_PROPERTY, 0)
  return found ? data : null
}

function readText(window: Native, name: string, type: string): string {
  const data = readProperty(window, name, type)
  return data ? new TextDecoder().decode(data) : ''
}

function readNumber(window: Native, name: string): number | null {
  const data = readProperty(window, name, 'CARDINAL')
  return data && data.length >= 4 ? new DataView(data.buffer, data.byteOffset).getUint32(0, true) : null
}
