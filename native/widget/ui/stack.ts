// Keeps everything that hangs from the pill in one column, at the screen edge where the pill is.

import { hangFrom, holdUnderMouse } from './layout'
import type { Box } from './paint'
import { workArea } from './screen'
import type { Surface } from './surface'

/** How often to look whether the mouse has left a card that could not move under it. */
const LOOK_AGAIN_MS = 300

interface Deps {
  side(): 'left' | 'right'
  pill(): Box
}

export type Stack = ReturnType<typeof createStack>

export function createStack({ side, pill }: Deps) {
  let surfaces: Surface[] = []
  let waiting: number | undefined

  function layout(): void {
    clearTimeout(waiting)
    const sizes = surfaces.map((surface) => surface.size())
    const from = pill()
    const places = hangFrom(from, sizes, side(), workArea(from))
    const underMouse = surfaces.findIndex((surface) => surface.hasPointer())
    const tops = surfaces.map((surface) => surface.top())
    const held = underMouse < 0 ? places : holdUnderMouse(places, tops, underMouse)
    for (const [index, { x, y }] of held.entries()) surfaces[index]?.moveTo(x, y)
    if (held.at(-1)?.y !== places.at(-1)?.y) waiting = setTimeout(layout, LOOK_AGAIN_MS)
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
