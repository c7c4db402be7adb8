// Keeps everything that hangs from the pill in one column, at the screen edge where the pill is.

import type { Box } from './paint'
import { workArea } from './screen'
import type { Surface } from './surface'

const GAP = 10
const EDGE = 12

interface Deps {
  side(): 'left' | 'right'
  pill(): Box
}

export type Stack = ReturnType<typeof createStack>

export function createStack({ side, pill }: Deps) {
  let surfaces: Surface[] = []

  function layout(): void {
    const sizes = surfaces.map((surface) => surface.size())
    for (const [index, { x, y }] of column(sizes, side(), pill(), workArea()).entries()) {
      surfaces[index]?.moveTo(x, y)
    }
  }

  function add(surface: Surface, at: 'first' | 'last' = 'last'): void {
    surfaces = at === 'first' ? [surface, ...surfaces] : [...surfaces, surface]
    layout()
    surface.show()
  }

  function remove(surface: Surface): void {
    if (!surfaces.includes(surface)) return
    surfaces = surfaces.filter((other) => other !== surface)
    surface.hide(surface.destroy)
    layout()
  }

  function raise(): void {
    for (const { window } of surfaces) window.get_window()?.raise()
  }

  return { add, remove, layout, raise }
}

/** Below the pill, or above it where the screen ends too soon. */
export function column(
  sizes: { width: number; height: number }[],
  side: 'left' | 'right',
  pill: Box,
  screen: Box,
): { x: number; y: number }[] {
  const total = sizes.reduce((sum, { height }) => sum + height + GAP, 0)
  const bottom = pill.y + pill.height
  const fitsBelow = bottom + total + EDGE <= screen.y + screen.height
  let y = fitsBelow ? bottom + GAP : Math.max(screen.y + EDGE, pill.y - total)
  return sizes.map(({ width, height }) => {
    const x = side === 'left' ? screen.x + EDGE : screen.x + screen.width - width - EDGE
    const place = { x, y }
    y += height + GAP
    return place
  })
}
