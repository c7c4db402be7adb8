// Keeps everything that hangs from the pill in one column, at the screen edge where the pill is.

import { hangFrom } from './layout'
import type { Box } from './paint'
import { workArea } from './screen'
import type { Surface } from './surface'

interface Deps {
  side(): 'left' | 'right'
  pill(): Box
}

export type Stack = ReturnType<typeof createStack>

export function createStack({ side, pill }: Deps) {
  let surfaces: Surface[] = []

  function layout(): void {
    const sizes = surfaces.map((surface) => surface.size())
    for (const [index, { x, y }] of hangFrom(pill(), sizes, side(), workArea()).entries()) {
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
