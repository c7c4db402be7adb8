import { expect, it } from 'vitest'
import { fnKeycodeOf } from '../../shared/hotkeys/fn-key'
import { readFnKey } from './fn-key'

it.each([
  [undefined, 127, 'Pause'],
  ['105', 105, 'Right Ctrl'],
  ['151', 151, 'Fn'],
  ['nonsense', 127, 'Pause'],
  ['999', 127, 'Pause'],
])('listens for the key that it names with WEMBRIX_FN_KEYCODE=%s', (value, code, label) => {
  expect(fnKeycodeOf(value)).toBe(code)
  expect(readFnKey({ WEMBRIX_FN_KEYCODE: value })).toEqual({ label })
})
