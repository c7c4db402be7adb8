import { nativeWindow } from '../../../gjs/gnome/shell'
import type { Bounds } from '../../../main/desktop/text/addon-types'

/**
 * Where something stands on the screen that the program in front tells of. A native one of Wayland doesn't know where its
 * window is, and counts from the window's corner. Only those made with GTK 4 leave out the shadow around it.
 */
export function onScreen(told: Bounds, toolkit: string): Bounds {
  const window = nativeWindow()
  if (!window) return told
  const { place, shadow } = window
  const outer = toolkit === 'GTK' ? { x: 0, y: 0 } : shadow
  return { ...told, x: told.x + place.x - outer.x, y: told.y + place.y - outer.y }
}
