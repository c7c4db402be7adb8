import Gdk from 'gi://Gdk?version=3.0'
import 'gi://GdkX11?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import { isOnWayland } from '../../../gjs/gnome/shell'
import type { Native } from '../../../gjs/native'
import type { Box } from './paint'

export interface Point {
  x: number
  y: number
}

/** What panels leave free of the monitor at this point, or nearest to it; without a point, of the main one. */
export function workArea(at?: Point): Box {
  const display = Gdk.Display.get_default()
  const main = () => display.get_primary_monitor() ?? display.get_monitor(0)
  const monitor = at ? display.get_monitor_at_point(at.x, at.y) : main()
  const { x, y, width, height } = monitor.get_workarea()
  return { x, y, width, height }
}

export const countMonitors = (): number => Gdk.Display.get_default().get_n_monitors()

/** Only with a compositor can a window be translucent; without one it is cut to its shape. */
export const isComposited = (): boolean => Gdk.Screen.get_default().is_composited()

/** A window that is translucent wherever nothing is drawn, if the screen can do that. */
export function createWindow(type: number): Native {
  const window = new Gtk.Window({ type })
  // Sway would give it the keyboard at each click.
  if (isOnWayland && type === Gtk.WindowType.POPUP) window.set_type_hint(Gdk.WindowTypeHint.UTILITY)
  const screen = window.get_screen()
  window.set_visual(screen.get_rgba_visual() ?? screen.get_system_visual())
  return window
}

/** How long a new window manager may need to take over the screen. It doesn't tell when it is done. */
const TAKE_OVER_MS = 1000

/** Panels come and go in several steps. */
const PANELS_MS = 200
const followers = new Set<() => void>()
/** Hears what the desktop notes on its root window: GTK itself says nothing of panels. It would end with its last reference. */
let ear: Native | null = null

function followPanels(follow: () => void): () => void {
  followers.add(follow)
  if (!ear) ear = listenForPanels()
  return () => void followers.delete(follow)
}

function listenForPanels(): Native {
  const display = Gdk.Display.get_default()
  const freeSpace = () =>
    Array.from({ length: countMonitors() }, (_, index) => {
      const { x, y, width, height } = display.get_monitor(index).get_workarea()
      return [x, y, width, height]
    }).join()
  let known = freeSpace()
  let looking = false
  function look(): void {
    looking = false
    const now = freeSpace()
    if (now === known) return
    known = now
    for (const follow of followers) follow()
  }

  const root = Gdk.get_default_root_window()
  const listener = new Gtk.Invisible()
  listener.register_window(root)
  root.set_events(root.get_events() | Gdk.EventMask.PROPERTY_CHANGE_MASK)
  listener.connect('property-notify-event', () => {
    if (!looking) setTimeout(look, PANELS_MS)
    looking = true
    return false
  })
  return listener
}

/**
 * Keeps a window in its place and above all others, also when monitors or panels come and go, or another window manager
 * takes over.
 */
export function keepInPlace(window: Native, place: () => void): void {
  const screen = Gdk.Screen.get_default()
  // GDK reports the window manager as a new one when it first looks for it, which is done here, before anybody listens.
  screen.get_window_manager_name()
  let takingOver: number | undefined
  /** New window managers treat a window that was there before as they like, and one that comes as they should. */
  function comeAnew(): void {
    if (window.get_visible()) {
      window.hide()
      window.unrealize()
      // It must have its shape before it is seen: until then it is a large box with whatever lay beneath.
      window.realize()
      place()
      window.show()
    }
    place()
  }
  function takenOver(): void {
    clearTimeout(takingOver)
    takingOver = setTimeout(comeAnew, TAKE_OVER_MS)
  }
  const handlers = [
    screen.connect('monitors-changed', place),
    screen.connect('size-changed', place),
    screen.connect('composited-changed', takenOver),
    screen.connect('window-manager-changed', takenOver),
  ]
  const stopFollowing = followPanels(place)
  window.connect('destroy', () => {
    clearTimeout(takingOver)
    stopFollowing()
    for (const handler of handlers) screen.disconnect(handler)
  })
}
