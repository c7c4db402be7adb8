import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../native'
import type { Box } from './paint'

/** What panels leave free of the monitor at this point, or else of the main one. */
export function workArea(at?: { x: number; y: number }): Box {
  const display = Gdk.Display.get_default()
  const main = () => display.get_primary_monitor() ?? display.get_monitor(0)
  const monitor = at ? display.get_monitor_at_point(at.x, at.y) : main()
  const { x, y, width, height } = monitor.get_workarea()
  return { x, y, width, height }
}

/** Only with a compositor can a window be translucent; without one it is cut to its shape. */
export const isComposited = (): boolean => Gdk.Screen.get_default().is_composited()

/** A window that is translucent wherever nothing is drawn, if the screen can do that. */
export function createWindow(type: number): Native {
  const window = new Gtk.Window({ type })
  const screen = window.get_screen()
  window.set_visual(screen.get_rgba_visual() ?? screen.get_system_visual())
  return window
}

/** Runs when monitors, panels or the compositor change. */
export function onScreenChange(run: () => void): void {
  const screen = Gdk.Screen.get_default()
  for (const signal of ['monitors-changed', 'size-changed', 'composited-changed']) screen.connect(signal, run)
}
