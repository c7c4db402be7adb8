import type { Box } from './paint'

const GAP = 10
const EDGE = 12

/**
 * What the mouse rests on doesn't move up when something above it goes: a press would land on what follows it.
 * `tops` says where each one stands now.
 */
export function holdUnderMouse<Place extends { y: number }>(
  places: Place[],
  tops: number[],
  underMouse: number,
): Place[] {
  const held = Math.max(0, (tops[underMouse] ?? 0) - (places[underMouse]?.y ?? 0))
  return places.map((place, index) => (index < underMouse ? place : { ...place, y: place.y + held }))
}

/** Below the pill, or above it where the screen ends too soon. */
export function hangFrom(
  pill: Box,
  sizes: { width: number; height: number }[],
  side: 'left' | 'right',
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
