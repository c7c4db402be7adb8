import { expect, it } from 'vitest'
import { spacesAround } from './spacing'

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
  expect(spacesAround(text, { before, after: '' })).toEqual({ before: space ? ' ' : '', after: '' })
})

it.each([
  ['beta', 'o', true],
  ['beta.', '“', true],
  ['beta', '😊'.charAt(0), true],
  ['beta', ' ', false],
  ['beta', '.', false],
  ['beta', '\n', false],
  ['beta\n', 'o', false],
  ['你好', '世', false],
])('before the text behind the caret %j comes %j: %s', (text, after, space) => {
  expect(spacesAround(text, { before: '', after }).after).toBe(space ? ' ' : '')
})
