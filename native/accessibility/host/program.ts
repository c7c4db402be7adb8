// Which program is in front, by the same name that the widget gives it: the class of its window.

import Gdk from 'gi://Gdk?version=3.0'
import 'gi://GdkX11?version=3.0'
import GLib from 'gi://GLib'
import Wnck from 'gi://Wnck?version=3.0'

export interface Program {
  id: string
  name: string
  windowTitle: string
  /** 0 when the window doesn't say. */
  pid: number
}

export function frontProgram(): Program | null {
  // The window manager's own word at this moment: the list of windows follows a turn later.
  const xid = Gdk.Screen.get_default()?.get_active_window()?.get_xid()
  if (!xid) return null
  const screen = Wnck.Screen.get_default()
  let window = Wnck.Window.get(xid)
  if (!window) {
    screen.force_update()
    window = Wnck.Window.get(xid)
  }
  if (!window) return null
  return {
    id: window.get_class_group_name() ?? '',
    name: window.get_application()?.get_name() ?? window.get_class_group_name() ?? '',
    windowTitle: window.has_name() ? window.get_name() : '',
    pid: window.get_pid(),
  }
}

/** A program in a container knows itself by another number than the rest of the system. */
export function isSameProcess(pid: number, windowPid: number): boolean {
  if (windowPid === 0 || pid === windowPid) return true
  try {
    const [, status] = GLib.file_get_contents(`/proc/${pid}/status`)
    const names = /^NSpid:\s*(.*)$/m.exec(new TextDecoder().decode(status))?.[1]?.split(/\s+/) ?? []
    return names.includes(String(windowPid))
  } catch {
    return false
  }
}
