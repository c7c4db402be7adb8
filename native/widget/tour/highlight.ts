// During the product tour the screen goes dark around the pill and around the window that tells the story.

import cairo from 'gi://cairo'
import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import { colors } from '../../../shared/design/tokens'
import type { Native } from '../native'
import { type Box, roundedBox, setColor } from '../ui/paint'
import { row, text } from '../ui/parts'
import { isComposited, workArea } from '../ui/screen'
import type { Stack } from '../ui/stack'
import { createSurface, type Surface } from '../ui/surface'

const DARKNESS = 0.55
const RADIUS = 12

export interface TourHighlight {
  active: boolean
  shortcut: string | null
  selectionAction: 'polish' | 'voice' | null
}

interface Deps {
  stack: Stack
  pill(): Box
  /** The window in front, which stays bright. */
  story(): Box | null
  /** Brings the widget's own windows above the shade. */
  raise(): void
}

const TIPS = {
  polish: 'Now rest the mouse on the spark beside your text, and polish it',
  voice: 'Now say what should change: use the spark beside your text',
}

export function createTour({ stack, pill, story, raise }: Deps) {
  let shade: Native = null
  let tip: { message: string; surface: Surface } | null = null

  function update({ active, shortcut, selectionAction }: TourHighlight): void {
    if (active) showShade()
    else hideShade()
    const hold = shortcut ? `Hold ${shortcut} and speak. Let go when you are done.` : null
    showTip(active ? (selectionAction ? TIPS[selectionAction] : hold) : null)
  }

  function showShade(): void {
    shade ??= createShade(() => [pill(), story()].filter((box) => box !== null))
    shade.show_all()
    raise()
  }

  function hideShade(): void {
    shade?.destroy()
    shade = null
  }

  function showTip(message: string | null): void {
    if (message === (tip?.message ?? null)) return
    if (tip) stack.remove(tip.surface)
    tip = null
    if (!message) return
    const words = text(message, 'body')
    words.set_line_wrap(true)
    words.set_max_width_chars(30)
    tip = {
      message,
      surface: createSurface({ content: row([words]), look: 'dark', padding: 14, onResize: stack.layout }),
    }
    stack.add(tip.surface, 'first')
  }

  return { update, isActive: () => shade !== null }
}

function createShade(bright: () => Box[]): Native {
  const screen = workArea()
  const window = new Gtk.Window({ type: Gtk.WindowType.POPUP })
  window.set_visual(window.get_screen().get_rgba_visual() ?? window.get_screen().get_system_visual())
  window.set_app_paintable(true)
  window.move(screen.x, screen.y)
  window.set_default_size(screen.width, screen.height)

  function cutOut(context: Native): void {
    context.setOperator(cairo.Operator.CLEAR)
    for (const { x, y, width, height } of bright()) {
      roundedBox(context, { x: x - screen.x, y: y - screen.y, width, height }, RADIUS)
      context.fill()
    }
  }

  window.connect('draw', (_: unknown, context: Native) => {
    context.setOperator(cairo.Operator.SOURCE)
    setColor(context, colors.inkStrong, isComposited() ? DARKNESS : 1)
    context.paint()
    cutOut(context)
    context.$dispose()
    return true
  })

  window.connect('size-allocate', () => {
    const surface = window.get_window()
    surface.input_shape_combine_region(new cairo.Region(), 0, 0)
    if (isComposited()) return surface.shape_combine_region(null, 0, 0)
    // Nothing can be translucent here, but every other line of pixels can be missing.
    const mask = new cairo.ImageSurface(cairo.Format.A1, screen.width, screen.height)
    const context = new cairo.Context(mask)
    for (let line = 0; line < screen.height; line += 2) context.rectangle(0, line, screen.width, 1)
    context.fill()
    cutOut(context)
    context.$dispose()
    surface.shape_combine_region(Gdk.cairo_region_create_from_surface(mask), 0, 0)
  })
  return window
}
