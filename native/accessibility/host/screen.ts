import { nativeWindow } from '../../../gjs/gnome/shell'
import type { Bounds } from '../../../main/desktop/text/addon-types'

/**
 * Where something stands on the screen that the program in front tells of. A native one of Wayland doesn't know where its
 * window is, and counts from the window's corner. Only those made with GTK 4 leave out the shadow around it.
 */
export function onScreen({ x, y, width, height }: Bounds, toolkit: string): Bounds {
  const window = nativeWindow()
  if (!window) return { x, y, width, height }
  const { place, shadow } = window
  const outer = toolkit === 'GTK' ? { x: 0, y: 0 } : shadow
  return { x: x + place.x - outer.x, y: y + place.y - outer.y, width, height }
}
