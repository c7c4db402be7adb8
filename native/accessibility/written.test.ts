import { expect, test } from 'vitest'
import { spacesAround } from '../../shared/text/spacing'
import { afterBackSpace, afterCharacter, afterPut, NOTHING, textBefore } from './written'

test.each([
  ['', '', ''],
  ['We meet on Monday.', '', ' '],
  ['We meet on Monday.', '\r', ''],
  ['We meet on Monday.', '<', ' '],
  ['We meet on Monday.', ' x<', ''],
  ['We meet on Monday.', 'x<', ' '],
  ['', 'Dear Ann,', ' '],
  ['', 'Dear Ann (', ''],
  ['', 'She said "', ''],
  ['', 'She said "Yes"', ' '],
  ['', 'x<<', ''],
])('after the text "%s" and the keys "%s" (< takes back) comes "%s" before the next', (text, keys, blank) => {
  const written = [...keys].reduce(
    (before, key) => (key === '<' ? afterBackSpace(before) : afterCharacter(before, key)),
    text ? afterPut(text) : NOTHING,
  )
  const before = textBefore(written, false)
  expect(spacesAround('See you there.', { before, after: '' }).before).toBe(blank)
})

test('what is typed in an editor that takes letters for commands says nothing of its text', () => {
  const written = afterPut('We meet on Monday.')
  expect(textBefore(written, true)).toBe('We meet on Monday.')
  expect(textBefore(afterCharacter(written, 'j'), true)).toBe('')
})
