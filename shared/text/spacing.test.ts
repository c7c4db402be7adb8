import { expect, it } from 'vitest'
import { needsSpace } from './spacing'

it.each([
  ['.', 'And then', true],
  ['d', 'word', true],
  ['\u0947', 'मैं', true],
  ['।', 'मैं', true],
  ['؟', 'نعم', true],
  ['.', '¿Cómo', true],
  ['s', '$5', true],
  ['”', 'Then', true],
  ['😊'.charAt(1), 'See', true],
  ['', 'First', false],
  [' ', 'word', false],
  ['\n', 'word', false],
  ['(', 'word', false],
  ['/', 'path', false],
  ['@', 'name', false],
  ['d', ', and', false],
  ['。', '你好', false],
])('after %j comes %j: %s', (before, text, space) => {
  expect(needsSpace(before, text)).toBe(space)
})
