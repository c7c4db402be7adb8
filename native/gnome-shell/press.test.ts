import { expect, it } from 'vitest'
import { pressOf } from './press'

const [SHIFT, CTRL, SUPER, NUM_LOCK] = [1, 4, 64, 16]

it.each<
  [
    what: string,
    chord: string | undefined,
    code: number,
    symbol: number,
    character: string,
    modifiers: number,
  ]
>([
  ['a letter', 'a', 38, 0x61, 'a', NUM_LOCK],
  ['a capital', 'Shift+A', 38, 0x41, 'A', SHIFT],
  ['a shortcut', 'Ctrl+Shift+v', 55, 0x56, 'V', CTRL | SHIFT],
  ['the same key where people write Russian', 'Ctrl+a', 38, 0x6c6, 'ф', CTRL],
  ['the space bar in a shortcut', 'Super+space', 65, 0x20, ' ', SUPER],
  ['a key that moves the caret', 'Ctrl+Shift+Left', 113, 0xff51, '', CTRL | SHIFT],
  ['the same on the number block', 'Left', 83, 0xff96, '', 0],
  ['Enter, which is a character, too', 'Return', 36, 0xff0d, '\r', 0],
  ['a function key', 'F2', 68, 0xffbf, '', 0],
  ['a modifier', undefined, 37, 0xffe3, '', 0],
])('writes down %s', (_, chord, code, symbol, character, modifiers) => {
  expect(pressOf({ code, symbol, character, modifiers })?.chord).toBe(chord)
})
