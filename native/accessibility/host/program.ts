import GLib from 'gi://GLib'
import { askActiveWindow, factsOf } from '../../../gjs/x11/window'

export interface Program {
  /** The class of its window, by which the widget names it too. */
  id: string
  /** 0 when the window doesn't say. */
  pid: number
  window: number
  windowTitle: string
}

export function frontProgram(): Program | null {
  return askActiveWindow((window) => {
    const { id, windowClass, title, pid } = factsOf(window)
    return { id: windowClass, pid, window: id, windowTitle: title }
  })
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
