// Which program is in front, by the same name that the widget gives it: the class of its window.

import Gdk from 'gi://Gdk?version=3.0'
import 'gi://GdkX11?version=3.0'
import GLib from 'gi://GLib'

export interface Program {
  id: string
  /** 0 when the window doesn't say. */
  pid: number
  windowTitle: string
}

export function frontProgram(): Program | null {
  // The window can be gone before it is asked.
  Gdk.error_trap_push()
  try {
    const window = Gdk.Screen.get_default().get_active_window()
    if (!window) return null
    const [, id] = text(property(window, 'WM_CLASS', 'STRING')).split('\0')
    const [a = 0, b = 0, c = 0, d = 0] = property(window, '_NET_WM_PID', 'CARDINAL')
    return {
      id: id ?? '',
      pid: a + (b << 8) + (c << 16) + (d << 24),
      windowTitle: text(property(window, '_NET_WM_NAME', 'UTF8_STRING')),
    }
  } finally {
    Gdk.error_trap_pop_ignored()
  }
}

const LONGEST = 4096
const text = (bytes: Uint8Array): string => new TextDecoder().decode(bytes)

function property(window: unknown, name: string, type: string): Uint8Array {
  const [found, , , bytes] = Gdk.property_get(window, name, type, 0, LONGEST, 0)
  return found ? bytes : new Uint8Array()
}

/** A program in a container knows itself by another number than the rest of the system. */
export function isSameProcess(pid: number, windowPid: number): boolean {
  if (windowPid === 0 || pid === windowPid) return true
  try {
    const [, status] = GLib.file_get_contents(`/proc/${pid}/status`)
    const names = /^NSpid:\s*(.*)$/m.exec(text(status))?.[1]?.split(/\s+/) ?? []
    return names.includes(String(windowPid))
  } catch {
    return false
  }
}
