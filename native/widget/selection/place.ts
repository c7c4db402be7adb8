// Where on the screen a selection ends.

import Atspi from 'gi://Atspi?version=2.0'
import Gdk from 'gi://Gdk?version=3.0'
import type { Native } from '../../../gjs/native'
import { searchProgram } from '../accessible/search'
import type { ActiveWindow } from '../frontmost/active-window'
import type { Box } from '../ui/paint'

const BUDGET_MS = 120
const LINE = 18

/** The end of the selected text. Where the program doesn't say, the mouse that selected it is still near. */
export function selectionEnd({ pid, place: window }: ActiveWindow): Box {
  const end = searchProgram(pid, BUDGET_MS, endInElement) ?? pointerPlace()
  // Keys select text wherever the mouse is, and more of it than the window shows.
  return contains(window, end) ? end : middleOf(window)
}

function endInElement(element: Native): Box | null {
  if (!element.get_state_set().contains(Atspi.StateType.FOCUSED)) return null
  if (!element.get_text_iface() || element.get_n_selections() === 0) return null
  const { end_offset: end } = Atspi.Text.prototype.get_selection.call(element, 0)
  const last = element.get_character_extents(Math.max(0, end - 1), Atspi.CoordType.SCREEN)
  if (last.width === 0 && last.height === 0) return null
  // In KWrite, lines have no height, and line breaks reach backwards.
  const height = last.height > 0 ? last.height : LINE
  return { x: last.x + Math.max(0, last.width), y: last.y, width: 1, height }
}

function pointerPlace(): Box {
  const [, x, y] = Gdk.Display.get_default().get_default_seat().get_pointer().get_position()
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
