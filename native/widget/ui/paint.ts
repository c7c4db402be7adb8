// Shapes and icons on a cairo surface.

import cairo from 'gi://cairo'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { ICONS, type IconName, type Shape } from './icons'
import { stepsOf } from './path'
import { roomFor } from './text-size'

export interface Box {
  x: number
  y: number
  width: number
  height: number
}

export function setColor(context: Native, hex: string, alpha = 1): void {
  const value = Number.parseInt(hex.slice(1), 16)
  context.setSourceRGBA((value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255, alpha)
}

export function roundedBox(context: Native, { x, y, width, height }: Box, radius: number): void {
  const r = Math.max(0, Math.min(radius, width / 2, height / 2))
  context.newSubPath()
  context.arc(x + width - r, y + r, r, -Math.PI / 2, 0)
  context.arc(x + width - r, y + height - r, r, 0, Math.PI / 2)
  context.arc(x + r, y + height - r, r, Math.PI / 2, Math.PI)
  context.arc(x + r, y + r, r, Math.PI, 1.5 * Math.PI)
  context.closePath()
}

/** A soft shadow out of a few faint layers: cheap enough to draw in every frame of a motion. */
export function softShadow(context: Native, box: Box, radius: number, reach: number, strength: number): void {
  const layers = 14
  for (let layer = layers; layer >= 1; layer--) {
    // The innermost lie under the shape, or the shadow would begin with an even band where it is moved down.
    const grow = reach * ((1.5 * layer) / layers - 0.5)
    const spread = {
      x: box.x - grow,
      y: box.y - grow + reach / 3,
      width: box.width + 2 * grow,
      height: box.height + 2 * grow,
    }
    roundedBox(context, spread, radius + grow)
    // The outer layers are the faintest: no edge of the shadow can be seen.
    setColor(context, '#0A1420', (strength * (2 * (layers - layer) + 1)) / layers ** 2)
    context.fill()
  }
}

/** Icons are drawn on so many units in each direction. */
const CANVAS = 24
const drawn = new Map<string, Native>()

/** Icons are drawn once for each size and colour, and copied from then on. */
function iconSurface(name: IconName, size: number, color: string, scale: number, stroke: number): Native {
  const key = `${name} ${size} ${color} ${scale} ${stroke}`
  const known = drawn.get(key)
  if (known) return known
  const pixels = Math.ceil(size * scale)
  const surface = new cairo.ImageSurface(cairo.Format.ARGB32, pixels, pixels)
  const context = new cairo.Context(surface)
  context.scale(pixels / CANVAS, pixels / CANVAS)
  context.setLineCap(cairo.LineCap.ROUND)
  context.setLineJoin(cairo.LineJoin.ROUND)
  for (const shape of ICONS[name]) {
    const look: Shape = typeof shape === 'string' ? { path: shape } : shape
    for (const [step, ...numbers] of stepsOf(look.path)) context[step](...numbers)
    setColor(context, look.color ?? color)
    if (look.isFilled) context.fillPreserve()
    context.setLineWidth(look.width ?? stroke)
    context.stroke()
  }
  context.$dispose()
  drawn.set(key, surface)
  return surface
}

interface IconLook {
  size: number
  color: string
  alpha?: number
  stroke?: number
  /** Pixels of the screen for each unit of the drawing. */
  scale?: number
}

/** Draws the icon around its centre. */
export function drawIcon(
  context: Native,
  name: IconName,
  x: number,
  y: number,
  { size, color, alpha = 1, stroke = 2, scale = 1 }: IconLook,
): void {
  if (alpha <= 0.01) return
  const surface = iconSurface(name, size, color, scale, stroke)
  context.save()
  context.translate(x - size / 2, y - size / 2)
  context.scale(1 / scale, 1 / scale)
  context.setSourceSurface(surface, 0, 0)
  context.paintWithAlpha(alpha)
  context.restore()
}

/** An icon as a widget of its own, which grows with the letters beside it. */
export function createIcon(name: IconName, { size: usualSize, color, stroke }: IconLook): Native {
  const size = roomFor(usualSize)
  const area = new Gtk.DrawingArea({
    widthRequest: size,
    heightRequest: size,
    valign: Gtk.Align.CENTER,
    halign: Gtk.Align.CENTER,
  })
  area.connect('draw', (_: unknown, context: Native) => {
    const { width, height } = area.get_allocation()
    // The icon begins at a whole pixel, or its thin lines would blur.
    const [x, y] = [width, height].map((room) => Math.round((room - size) / 2) + size / 2) as [number, number]
    drawIcon(context, name, x, y, { size, color, stroke, scale: area.get_scale_factor() })
    context.$dispose()
    return false
  })
  return area
}
