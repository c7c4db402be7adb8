// Other programs' windows, as the window system knows them. Their class is told in small letters, since toolkits
// capitalise what an application's own entry spells otherwise.

import Gdk from 'gi://Gdk?version=3.0'
import GdkX11 from 'gi://GdkX11?version=3.0'
import { isOnWayland } from '../gnome/shell'
import type { Native } from '../native'
import { readNumber, readProperty } from './property'

export interface WindowFacts {
  id: number
  /** "firefox", "gnome-terminal"; empty when the window doesn't say. */
  windowClass: string
  title: string
  /** 0 when the window doesn't say. */
  pid: number
}

export const pidOf = (window: Native): number => readNumber(window.get_xid(), '_NET_WM_PID')

export function factsOf(window: Native): WindowFacts {
  return {
    id: window.get_xid(),
    windowClass: readText(window, 'WM_CLASS', 'STRING').split('\0')[1]?.toLowerCase() ?? '',
    title: readText(window, '_NET_WM_NAME', 'UTF8_STRING') || readText(window, 'WM_NAME', 'STRING'),
    pid: pidOf(window),
  }
}

/** Puts a question to the window in front, and returns the answer; null when there is no such window. */
export function askActiveWindow<T>(ask: (window: Native) => T): T | null {
  return withoutErrors(() => {
    const window = Gdk.Screen.get_default().get_active_window()
    return window && !standsForNative(window.get_xid()) ? ask(window) : null
  })
}

/** While a native program of Wayland is in front, GNOME names an invisible window of the shell's own. */
const standsForNative = (id: number): boolean =>
  isOnWayland && connectionOf(id) === connectionOf(readWindowManager())

/** A window that whoever manages the others has for itself. */
export const readWindowManager = (): number =>
  readNumber(Gdk.get_default_root_window().get_xid(), '_NET_SUPPORTING_WM_CHECK', 'WINDOW')

/** The windows of all programs, without menus and what else lies above them for a moment. */
const openWindows = (): Native[] => Gdk.Screen.get_default().get_window_stack() ?? []

/** Puts a question to the program's window among these; null when all of them are something else. */
export function askOpenWindow<T>(ids: number[], ask: (window: Native) => T): T | null {
  return withoutErrors(() => {
    const window = openWindows().find((one) => ids.includes(one.get_xid()))
    return window ? ask(window) : null
  })
}

/** The X server numbers what a program has so that these bits stay the same. */
export const connectionOf = (id: number): number => id >>> 21

/** Whether it is a native window of Wayland: the shell counts them from 1, and no program of X11 has so small a number. */
export const isNative = (id: number): boolean => id > 0 && connectionOf(id) === 0

/**
 * Programs that are made with Tk tell of themselves on the desktop's own window, each by a window of its own. What they
 * wrote there outlives them, and the next program's windows get the same numbers.
 */
export function isOfTk(id: number): boolean {
  const programs = readText(Gdk.get_default_root_window(), 'InterpRegistry', 'STRING').split('\0')
  const windows = programs.map((program) => Number.parseInt(program, 16))
  return windows.some((window) => connectionOf(window) === connectionOf(id) && belongsToTk(window))
}

function belongsToTk(id: number): boolean {
  return withoutErrors(() => {
    const window = GdkX11.X11Window.foreign_new_for_display(Gdk.Display.get_default(), id)
    return window !== null && readText(window, 'TK_APPLICATION', 'STRING') !== ''
  })
}

/** A window may close at any moment; without the trap the answer to a late question would end this program. */
function withoutErrors<T>(ask: () => T): T {
  Gdk.error_trap_push()
  try {
    return ask()
  } finally {
    Gdk.error_trap_pop_ignored()
  }
}

const readText = (window: Native, name: string, type: string): string =>
  new TextDecoder().decode(readProperty(window.get_xid(), name, type))
