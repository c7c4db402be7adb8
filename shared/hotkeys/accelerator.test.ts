import { expect, it } from 'vitest'
import { parseAccelerator } from './accelerator'

it.each([
  ['CommandOrControl+Shift+Space', { modifiers: 5, key: 'space' }],
  ['alt+f4', { modifiers: 8, key: 'F4' }],
  ['Super+,', { modifiers: 64, key: 'comma' }],
  ['Control+Plus', { modifiers: 4, key: 'plus' }],
  ['F9', { modifiers: 0, key: 'F9' }],
  ['Shift+F25', null],
  ['Fn+X', null],
  ['Control+Shift', null],
  ['Control+', null],
  ['', null],
])('reads the combination "%s"', (text, expected) => {
  expect(parseAccelerator(text)).toEqual(expected)
})
