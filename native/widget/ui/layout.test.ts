/*
 * Checks with plain numbers where a column of cards goes around the pill, and how far it is held
 * down under the mouse.
 */
import { expect, test } from 'vitest'
import { hangFrom, holdUnderMouse } from './layout'

const screen = { x: 0, y: 30, width: 1280, height: 770 }
const pill = { x: 1228, y: 350, width: 40, height: 40 }
const card = { width: 300, height: 120 }

test('cards hang from the pill, at its edge of the screen', () => {
  // 350 + 40 + 10 gives 400, and 120 + 10 more gives 530; across, 1280 - 300 - 12 gives 968.
  expect(hangFrom(pill, [card, card], 'right', screen)).toEqual([
    { x: 968, y: 400 },
    { x: 968, y: 530 },
  ])
  expect(hangFrom(pill, [card], 'left', screen)).toEqual([{ x: 12, y: 400 }])
})

test('they stand on it where the screen ends too soon', () => {
  // Below would be 750, past the lowest start of 670, so it becomes 700 - 130.
  expect(hangFrom({ ...pill, y: 700 }, [card], 'right', screen)).toEqual([{ x: 968, y: 570 }])
})

test('tall cards stand beside the pill: they neither cover it nor leave the screen', () => {
  // Above would be -160, so the card moves in by 12 + 40 + 10.
  expect(hangFrom(pill, [{ width: 300, height: 500 }], 'right', screen)).toEqual([{ x: 918, y: 290 }])
  expect(hangFrom(pill, [{ width: 300, height: 900 }], 'left', screen)).toEqual([{ x: 62, y: 42 }])
})

test('a card under the mouse stays when the one above it goes, and gives way when that grows', () => {
  const places = [{ y: 100 }, { y: 180 }]
  expect(holdUnderMouse(places, [220, 300], 0)).toEqual([{ y: 220 }, { y: 300 }])
  expect(holdUnderMouse(places, [100, 300], 1)).toEqual([{ y: 100 }, { y: 300 }])
  // 140 - 180 is negative and counts as 0: nothing is pulled up.
  expect(holdUnderMouse(places, [60, 140], 1)).toEqual(places)
})
