// A card, menu or hint that floats above every program.

import Atk from 'gi://Atk?version=1.0'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { radii } from '../../../shared/design/tokens'
import { createFrames } from './frames'
import { createWindow, isComposited, keepInPlace } from './screen'
import { cutTo } from './shape'
import { advance, springAt } from './spring'

/** Room for the shadow around the surface. */
const MARGIN = { side: 34, top: 26, bottom: 42 }
/** How far a surface travels while it appears. */
const TRAVEL = 10

export interface Face {
  content: Native
  look?: 'card' | 'dark' | 'dark hint'
  /** Pixels from the content to the surface's border. */
  padding?: number
}

interface SurfaceOptions extends Face {
  /** Holds a text field: an ordinary window then, which may be given the keyboard. */
  writes?: boolean
  /** Says something that nobody has asked for: a screen reader reads it out. */
  announced?: boolean
  /** The surface or the screen has another size now: whoever placed the surface does so anew. */
  onResize?(): void
}

export type Surface = ReturnType<typeof createSurface>

export function createSurface({ writes, announced, onResize, ...first }: SurfaceOptions) {
  const window = createWindow(writes ? Gtk.WindowType.TOPLEVEL : Gtk.WindowType.POPUP)
  window.set_resizable(false)
  window.set_decorated(false)
  window.set_accept_focus(false)
  window.set_focus_on_map(false)
  window.set_keep_above(true)
  keepInPlace(window, () => {
    fitMargins()
    cut()
    onResize?.()
  })
  window.set_skip_taskbar_hint(true)
  window.set_skip_pager_hint(true)
  window.stick()
  if (announced) window.get_accessible().set_role(Atk.Role.NOTIFICATION)

  const surface = new Gtk.Box()
  surface.get_style_context().add_class('surface')
  window.add(surface)
  let look = 'card'
  setFace(first)

  const classes = window.get_style_context()
  classes.add_class('wembrix')

  /** Shows something else on the same surface. */
  function setFace(face: Face): void {
    const context = surface.get_style_context()
    for (const name of look.split(' ')) context.remove_class(name)
    look = face.look ?? 'card'
    for (const name of look.split(' ')) context.add_class(name)
    for (const child of surface.get_children()) child.destroy()
    face.content.set_border_width(face.padding ?? 16)
    surface.pack_start(face.content, true, true, 0)
    if (window.get_visible()) surface.show_all()
  }

  const shown = springAt(0)
  const top = springAt(0)
  let left = 0
  let placed = false
  let onHidden: (() => void) | null = null
  const frames = createFrames(window, (seconds) => {
    const moving = [advance(shown, seconds, 0.005), advance(top, seconds, 0.3)].includes(true)
    apply()
    if (!moving && shown.target === 0) {
      window.hide()
      onHidden?.()
    }
    return moving
  })

  function margins() {
    return isComposited() ? MARGIN : { side: 0, top: 0, bottom: 0 }
  }

  function apply(): void {
    const margin = margins()
    const slide = (1 - shown.value) * TRAVEL
    window.move(Math.round(left - margin.side), Math.round(top.value - margin.top - slide))
    if (isComposited()) surface.set_opacity(Math.max(0, Math.min(1, shown.value)))
  }

  function fitMargins(): void {
    const margin = margins()
    surface.set_margin_start(margin.side)
    surface.set_margin_end(margin.side)
    surface.set_margin_top(margin.top)
    surface.set_margin_bottom(margin.bottom)
    classes.remove_class(isComposited() ? 'shaped' : 'floating')
    classes.add_class(isComposited() ? 'floating' : 'shaped')
  }

  let measured = 0
  function cut(): void {
    const { x, y, width, height } = surface.get_allocation()
    const radius = look.includes('hint') ? radii.control : radii.card
    cutTo(window, { x, y, width, height }, radius)
  }
  surface.connect('size-allocate', () => {
    cut()
    // GTK measures a text that wraps for the width that the window had before, so it has to measure twice.
    const { width, height } = surface.get_allocation()
    const margin = margins()
    const needed =
      surface.get_preferred_height_for_width(width + 2 * margin.side)[0] - margin.top - margin.bottom
    if (needed !== height && height !== measured) {
      measured = height
      setTimeout(() => surface.queue_resize(), 0)
    }
    onResize?.()
  })

  /** The surface's own size, without its shadow. */
  function size(): { width: number; height: number } {
    const natural = surface.get_preferred_size()[1]
    const margin = margins()
    return { width: natural.width - 2 * margin.side, height: natural.height - margin.top - margin.bottom }
  }

  function moveTo(x: number, y: number): void {
    left = x
    top.target = y
    if (!placed) top.value = y
    placed = true
    if (window.get_visible()) frames.wake()
  }

  function show(): void {
    fitMargins()
    onHidden = null
    shown.target = 1
    apply()
    window.show_all()
    cut()
    frames.wake()
  }

  /** Leaves softly; `then` runs when nothing of it is seen any more. */
  function hide(then?: () => void): void {
    if (!window.get_visible()) return then?.()
    onHidden = then ?? null
    shown.target = 0
    frames.wake()
  }

  /** Whether that point of the window lies on the surface, not in its shadow or beyond. */
  function contains(x: number, y: number): boolean {
    const area = surface.get_allocation()
    return x >= area.x && y >= area.y && x < area.x + area.width && y < area.y + area.height
  }

  return {
    window,
    setFace,
    size,
    /** How far down the screen it stands, or will stand when it has moved. */
    top: () => top.target,
    hasPointer(): boolean {
      // A surface is laid out before it is on the screen.
      if (!window.get_mapped()) return false
      const pointer = window.get_display().get_default_seat().get_pointer()
      const [, x, y] = window.get_window().get_device_position(pointer)
      return contains(x, y)
    },
    contains,
    moveTo,
    show,
    hide,
    destroy: () => window.destroy(),
  }
}
