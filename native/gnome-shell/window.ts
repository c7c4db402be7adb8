import Meta from 'gi://Meta'
import Shell from 'gi://Shell'
import type { Native } from '../../gjs/native'

/** Whether it isn't one of X11's, which tell of themselves there. */
export const isNative = (window: Native | null): boolean =>
  window?.get_client_type() === Meta.WindowClientType.WAYLAND

/** Small, and never given to another window. Menus have none: they are part of the one that they belong to. */
export const numberOf = (window: Native | null): number =>
  isNative(window) && window.get_window_type() < Meta.WindowType.DROPDOWN_MENU
    ? window.get_stable_sequence()
    : 0

/** The name by which its program is known on the desktop. Some call their windows otherwise, as GNOME's terminal does. */
export function classOf(window: Native): string {
  const name: string | null = window.get_gtk_application_id()
  const entry: string | undefined = Shell.WindowTracker.get_default().get_window_app(window)?.get_id()
  return (name && entry === `${name}.desktop` ? name : window.get_wm_class()) ?? ''
}

export function focus(number: number): void {
  const actors: Native[] = global.get_window_actors()
  const actor = actors.find(({ meta_window }) => numberOf(meta_window) === number)
  if (number) actor?.meta_window.activate(global.get_current_time())
}

/** A window that is dragged moves with each picture on the screen: only where it comes to rest is told. */
const REST_MS = 100

/**
 * Calls back with each window that comes to the front, or changes its title or its place there. Gives a function that ends it.
 */
export function watchFront(onFront: (window: Native | null) => void): () => void {
  let window: Native | null = null
  let handlers: number[] = []
  let moved: number | undefined
  function leave(): void {
    clearTimeout(moved)
    for (const handler of handlers) window.disconnect(handler)
    handlers = []
  }
  function onMoved(): void {
    clearTimeout(moved)
    moved = setTimeout(() => onFront(window), REST_MS)
  }
  function follow(): void {
    leave()
    window = global.display.focus_window
    if (window)
      handlers = [
        window.connect('notify::title', () => onFront(window)),
        window.connect('position-changed', onMoved),
        window.connect('size-changed', onMoved),
      ]
    onFront(window)
  }
  const focused = global.display.connect('notify::focus-window', follow)
  follow()
  return () => {
    global.display.disconnect(focused)
    leave()
  }
}
