import Gdk from 'gi://Gdk?version=3.0'
import type { Native } from '../../../gjs/native'
import type { Part } from './form'

/** A hand moves a little even when it only clicks. */
const DRAG_PIXELS = 6

interface Deps {
  partUnder(x: number): Part
  onClick(part: Part): void
  onMenu(): void
  onDragStart(): void
  /** How far the mouse is from where its button was pressed. */
  onDrag(x: number, y: number): void
  onDrop(): void
}

/** Tells what somebody does with the mouse button on the pill: a click, or a drag. */
export function watchPresses(area: Native, deps: Deps) {
  let press: { x: number; y: number; part: Part; dragging: boolean } | null = null

  area.connect('button-press-event', (_: unknown, event: Native) => {
    const [, mouseButton] = event.get_button()
    if (event.get_event_type() !== Gdk.EventType.BUTTON_PRESS) {
      // The second half of a double click would end the take that the first began.
      press = null
      return true
    }
    if (mouseButton === Gdk.BUTTON_SECONDARY) deps.onMenu()
    if (mouseButton !== Gdk.BUTTON_PRIMARY) return true
    const [, x] = event.get_coords()
    const [, rootX, rootY] = event.get_root_coords()
    press = { x: rootX, y: rootY, part: deps.partUnder(x), dragging: false }
    return true
  })
  area.connect('motion-notify-event', (_: unknown, event: Native) => {
    if (!press) return
    const [, rootX, rootY] = event.get_root_coords()
    const [x, y] = [rootX - press.x, rootY - press.y]
    if (!press.dragging) {
      if (Math.hypot(x, y) < DRAG_PIXELS) return
      press.dragging = true
      deps.onDragStart()
    }
    deps.onDrag(x, y)
  })
  area.connect('button-release-event', () => {
    const ended = press
    press = null
    if (ended?.dragging) deps.onDrop()
    else if (ended) deps.onClick(ended.part)
    return true
  })

  return { isHeld: () => press !== null }
}
