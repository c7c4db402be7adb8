import { expect, it } from 'vitest'
import { leavesTwoBlanks, spacesAround } from './spacing'

it.each([
  ['.', 'And then', true],
  ['d', 'word', true],
  ['\u0947', 'मैं', true],
  ['।', 'मैं', true],
  ['؟', 'نعم', true],
  ['.', '¿Cómo', true],
  ['s', '$5', true],
  ['She said, "Yes."', 'Then', true],
  ['She said, "Yes,"', 'and', true],
  ['She said, "', 'Yes', false],
  ['{"name":"', 'Ann', false],
  ['„Ja.“', 'Dann', true],
  ['Er sagte: „', 'Ja', false],
  ['He said: “', 'Yes', false],
  ['»Ja«', 'Dann', true],
  ['« Oui »', 'Puis', true],
  ['Il dit «', 'Oui', false],
  ['”Ja.”', 'Sedan', true],
  ['Hon sa ”', 'Ja', false],
  ['״כן״', 'ואז', true],
  ['‘Yes.’', 'Then', true],
  ["He said 'yes'", 'then', true],
  ['don’', 't', false],
  ["l'", 'homme', false],
  ['It costs 5 €', 'today', true],
  ['It costs €', '5', false],
  ['echo $', 'HOME', false],
  ['We meet –', 'today', true],
  ['We meet—', 'today', false],
  ['2019–', '2024', false],
  ['It is –', '5', false],
  ['ls -', 'a', false],
  ['He said', '”Ja”', true],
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
  ['beta.', '“W', true],
  ['"beta."', 'T', true],
  ['Yes.', '"', false],
  ['Yes', '“ she', false],
  ['beta', '😊'.charAt(0), true],
  ['beta', ' ', false],
  ['beta', '.', false],
  ['beta', '\n', false],
  ['beta\n', 'o', false],
  ['你好', '世', false],
])('before the text behind the caret %j comes %j: %s', (text, after, space) => {
  expect(spacesAround(text, { before: '', after }).after).toBe(space ? ' ' : '')
})

it.each([
  ['alpha ', ' omega', true],
  ['', ' omega', true],
  ['alpha\n', ' omega', true],
  ['alpha ', 'omega', false],
  ['alpha', ' omega', false],
  ['alpha ', '\nomega', false],
  ['alpha ', '', false],
])('a text that is taken away between %j and %j leaves a blank too many: %s', (before, after, isSo) => {
  expect(leavesTwoBlanks({ before, after })).toBe(isSo)
})
