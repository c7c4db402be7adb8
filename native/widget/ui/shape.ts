// Cuts a window to the shape that is drawn in it.

import cairo from 'gi://cairo'
import Gdk from 'gi://Gdk?version=3.0'
import type { Native } from '../../../gjs/native'
import { type Box, roundedBox } from './paint'
import { isComposited } from './screen'

/**
 * With a compositor the shape only decides what the mouse can touch, and the shadow around it lets clicks
 * through. Without one it is also all that is seen. `reach` is what the mouse can touch besides.
 */
export function cutTo(window: Native, box: Box, radius: number, reach?: Box): void {
  const surface: Native = window.get_window()
  if (!surface) return
  const region = regionOf(box, radius, surface.get_width(), surface.get_height())
  if (reach) region.unionRectangle(reach)
  surface.shape_combine_region(isComposited() ? null : region, 0, 0)
  surface.input_shape_combine_region(region, 0, 0)
}

function regionOf(box: Box, radius: number, width: number, height: number): Native {
  const mask = new cairo.ImageSurface(cairo.Format.A1, Math.max(1, width), Math.max(1, height))
  const context = new cairo.Context(mask)
  context.setSourceRGBA(0, 0, 0, 1)
  roundedBox(context, box, radius)
  context.fill()
  context.$dispose()
  return Gdk.cairo_region_create_from_surface(mask)
}
