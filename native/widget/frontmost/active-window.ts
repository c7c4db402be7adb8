// The window that the desktop calls active, with what its program says about it.

import GdkX11 from 'gi://GdkX11?version=3.0'
import { focusInShell, nativeWindow } from '../../../gjs/gnome/shell'
import { askActiveWindow, factsOf, type WindowFacts } from '../../../gjs/x11/window'
import type { Box } from '../ui/paint'

export interface ActiveWindow extends WindowFacts {
  place: Box
  focus(timestamp: number): void
}

export function activeWindow(): ActiveWindow | null {
  const native = nativeWindow()
  const inX = askActiveWindow((window) => {
    if (!(window instanceof GdkX11.X11Window)) return null
    const { x, y, width, height } = window.get_frame_extents()
    return {
      ...factsOf(window),
      place: { x, y, width, height },
      focus: (timestamp: number) => window.focus(timestamp),
    }
  })
  return inX ?? (native && { ...native, focus: () => focusInShell(native.id) })
}
