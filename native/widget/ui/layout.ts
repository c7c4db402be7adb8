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

/**
 * Places for a column of cards, at the pill's edge of the screen: below the pill, above it where the screen ends too
 * soon, or beside it where the column is too tall for both, since nothing may cover the pill.
 */
export function hangFrom(
  pill: Box,
  sizes: { width: number; height: number }[],
  side: 'left' | 'right',
  screen: Box,
): { x: number; y: number }[] {
  const total = sizes.reduce((sum, { height }) => sum + height + GAP, 0)
  const below = pill.y + pill.height + GAP
  const above = pill.y - total
  const top = screen.y + EDGE
  const lowest = screen.y + screen.height - total
  let y = below <= lowest ? below : above
  const isBeside = y < top
  if (isBeside) y = Math.max(top, lowest)
  const inset = isBeside ? EDGE + pill.width + GAP : EDGE
  return sizes.map(({ width, height }) => {
    const x = side === 'left' ? screen.x + inset : screen.x + screen.width - width - inset
    const place = { x, y }
    y += height + GAP
    return place
  })
}
