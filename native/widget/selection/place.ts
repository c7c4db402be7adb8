// Where on the screen a selection ends.

import Atspi from 'gi://Atspi?version=2.0'
import Gdk from 'gi://Gdk?version=3.0'
import type { Native } from '../../../gjs/native'
import { searchProgram } from '../accessible/search'
import type { Box } from '../ui/paint'

const BUDGET_MS = 120
const LINE = 18

/** The end of the selected text; where the program doesn't say, the mouse that selected it is still near. */
export function selectionEnd(pid: number): Box {
  return searchProgram(pid, BUDGET_MS, endInElement) ?? pointerPlace()
}

function endInElement(element: Native): Box | null {
  if (!element.get_state_set().contains(Atspi.StateType.FOCUSED)) return null
  if (!element.get_text_iface() || element.get_n_selections() === 0) return null
  const { end_offset: end } = Atspi.Text.prototype.get_selection.call(element, 0)
  const last = element.get_character_extents(Math.max(0, end - 1), Atspi.CoordType.SCREEN)
  if (last.height <= 0) return null
  return { x: last.x + last.width, y: last.y, width: 1, height: last.height }
}

function pointerPlace(): Box {
  const [, x, y] = Gdk.Display.get_default().get_default_seat().get_pointer().get_position()
  return { x, y: y - LINE / 2, width: 1, height: LINE }
}
