// Where on the screen a selection ends.

import Gdk from 'gi://Gdk?version=3.0'
import { lastClick, nativeWindow } from '../../../gjs/gnome/shell'
import type { Box } from '../ui/paint'

const LINE = 18

/** The end of the selected text. Where its program doesn't tell, the mouse that selected it is still near. */
export function selectionEnd(told: Box | undefined, window: Box): Box {
  const end = told ?? pointerPlace()
  // Keys select text wherever the mouse is, and more of it than the window shows.
  return contains(window, end) ? end : middleOf(window)
}

function pointerPlace(): Box {
  const [, inX, inY] = Gdk.Display.get_default().get_default_seat().get_pointer().get_position()
  const { x, y } = (nativeWindow() && lastClick()) ?? { x: inX, y: inY }
  return { x, y: y - LINE / 2, width: 1, height: LINE }
}

const contains = ({ x, y, width, height }: Box, at: Box): boolean =>
  at.x >= x && at.x < x + width && at.y >= y && at.y < y + height

const middleOf = ({ x, y, width, height }: Box): Box => ({
  x: x + width / 2,
  y: y + height / 2,
  width: 1,
  height: LINE,
})
