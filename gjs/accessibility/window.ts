// The window in front, as its program shows it to assistive programs. What stands in windows and tabs behind goes on
// saying that it has the focus: only this window tells what the user is at, and only the page that it shows.

import Atspi from 'gi://Atspi?version=2.0'
import GLib from 'gi://GLib'
import type { Native } from '../native'
import { isPageBehind } from './page'

/** A sheet of LibreOffice has a billion cells. */
const MOST_CHILDREN = 1000

/** Null when the program shows none; some programs don't even tell their process number (0). */
export const windowInFront = (pid: number): Native | null =>
  findIn(pid, (application) => childrenOf(application).find(isActive))

/** What holds the element with the keyboard: that window, or the whole program where one of several may be in front. */
export const frontOf = (pid: number): Native | null =>
  windowInFront(pid) ?? findIn(pid, (application) => childrenOf(application).some(isUntold) && application)

function findIn(pid: number, find: (application: Native) => Native): Native | null {
  const desktop = Atspi.get_desktop(0)
  for (let at = 0; pid > 0 && at < desktop.get_child_count(); at++) {
    try {
      const application = desktop.get_child_at_index(at)
      const found = isSameProcess(application.get_process_id(), pid) && find(application)
      if (found) return found
    } catch {
      // That program is going or hangs; it isn't the one in front.
    }
  }
  return null
}

/** Whether what these hold is part of what the window in front of its program shows. */
export function areInFront(holders: Native[]): boolean {
  const window = holders.at(-1)
  return (isActive(window) || isUntold(window)) && !holders.some(isPageBehind)
}

/** An element and all that hold it, up to its window. */
export function outwards(element: Native): Native[] {
  const holders = [element]
  while (holders.length < 200) {
    const holder = holders.at(-1).get_parent()
    if (!holder || holder.get_role() === Atspi.Role.APPLICATION) break
    holders.push(holder)
  }
  return holders
}

export function childrenOf(element: Native): Native[] {
  const children = []
  const count = Math.min(element.get_child_count(), MOST_CHILDREN)
  for (let at = 0; at < count; at++) {
    const child = element.get_child_at_index(at)
    if (child) children.push(child)
  }
  return children
}

/** A program in a container knows itself by another number than the rest of the system. */
export function isSameProcess(pid: number, windowPid: number): boolean {
  if (pid === windowPid) return true
  try {
    const [, status] = GLib.file_get_contents(`/proc/${pid}/status`)
    const names = /^NSpid:\s*(.*)$/m.exec(new TextDecoder().decode(status))?.[1]?.split(/\s+/) ?? []
    return names.includes(String(windowPid))
  } catch {
    return false
  }
}

const isActive = (window: Native): boolean => window.get_state_set().contains(Atspi.StateType.ACTIVE)

/**
 * GTK 4 never says that of a program's second window, and calls it a filler. But what it shows has the focus only while it is
 * in front.
 */
const isUntold = (window: Native): boolean => window.get_role() === Atspi.Role.FILLER
