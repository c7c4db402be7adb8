// A surface that closes with the next click elsewhere or with Escape, which then doesn't reach the program in front.

import Gdk from 'gi://Gdk?version=3.0'
import type { Native } from '../../../gjs/native'
import type { Stack } from './stack'
import { createSurface } from './surface'

interface Deps {
  stack: Stack
  onClose(): void
}

/** Opens a popover with this content. Returns how to close it. */
export function openPopover(content: Native, { stack, onClose }: Deps): () => void {
  const surface = createSurface({ content, padding: 6, onResize: stack.layout })
  const seat = Gdk.Display.get_default().get_default_seat()
  let open = true

  function close(): void {
    if (!open) return
    open = false
    seat.ungrab()
    stack.remove(surface)
    onClose()
  }

  surface.window.add_events(Gdk.EventMask.BUTTON_PRESS_MASK)
  surface.window.connect('button-press-event', (_: unknown, event: Native) => {
    const [, x, y] = event.get_coords()
    if (!surface.contains(x, y)) close()
    return true
  })
  surface.window.add_events(Gdk.EventMask.KEY_PRESS_MASK)
  surface.window.connect('key-press-event', (_: unknown, event: Native) => {
    if (event.get_keyval()[1] === Gdk.KEY_Escape) close()
    return true
  })
  stack.add(surface, 'first')
  seat.grab(surface.window.get_window(), Gdk.SeatCapabilities.ALL, true, null, null, null)
  return close
}
