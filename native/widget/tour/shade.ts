// Darkens the screen but for a few places. The mouse goes right through it.

import cairo from 'gi://cairo'
import Gdk from 'gi://Gdk?version=3.0'
import GdkPixbuf from 'gi://GdkPixbuf?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import { type Box, roundedBox, setColor } from '../ui/paint'
import { createWindow, isComposited, workArea } from '../ui/screen'

const DARKNESS = 0.55
/** The bright places follow what is in them at this pace. */
const FOLLOW_MS = 400
/** Screen pixels for each one of the blurred picture. */
const BLUR = 10

interface BrightPlace extends Box {
  radius: number
}

/** Darkens the screen that the first of these places is on, but for them. Returns how to make it bright again. */
export function showShade(places: () => BrightPlace[]): () => void {
  let bright = places()
  const screen = workArea(bright[0])
  const window = createWindow(Gtk.WindowType.POPUP)
  window.set_app_paintable(true)
  window.move(screen.x, screen.y)
  window.set_default_size(screen.width, screen.height)

  // Nothing can be translucent without a compositor. A blurred picture of the screen stands in for it.
  const backdrop = isComposited() ? null : blurredScreen(screen)

  function cutOut(context: Native): void {
    context.setOperator(cairo.Operator.CLEAR)
    for (const { x, y, width, height, radius } of bright) {
      roundedBox(context, { x: x - screen.x, y: y - screen.y, width, height }, radius)
      context.fill()
    }
  }

  function shape(): void {
    const surface = window.get_window()
    surface.input_shape_combine_region(new cairo.Region(), 0, 0)
    if (!backdrop) return
    const mask = new cairo.ImageSurface(cairo.Format.A1, screen.width, screen.height)
    const context = new cairo.Context(mask)
    context.paint()
    cutOut(context)
    context.$dispose()
    surface.shape_combine_region(Gdk.cairo_region_create_from_surface(mask), 0, 0)
  }

  window.connect('draw', (_: unknown, context: Native) => {
    if (backdrop) {
      context.save()
      context.scale(BLUR, BLUR)
      Gdk.cairo_set_source_pixbuf(context, backdrop, 0, 0)
      context.paint()
      context.restore()
    } else {
      context.setOperator(cairo.Operator.SOURCE)
    }
    setColor(context, colors.inkStrong, DARKNESS)
    context.paint()
    if (!backdrop) cutOut(context)
    context.$dispose()
    return true
  })
  window.realize()
  shape()
  window.show_all()

  const following = setInterval(() => {
    const next = places()
    if (JSON.stringify(next) === JSON.stringify(bright)) return
    bright = next
    shape()
    window.queue_draw()
  }, FOLLOW_MS)

  return () => {
    clearInterval(following)
    window.destroy()
  }
}

function blurredScreen({ x, y, width, height }: Box): Native {
  const picture = Gdk.pixbuf_get_from_window(Gdk.get_default_root_window(), x, y, width, height)
  return picture.scale_simple(
    Math.ceil(width / BLUR),
    Math.ceil(height / BLUR),
    GdkPixbuf.InterpType.BILINEAR,
  )
}
