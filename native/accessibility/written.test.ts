import { expect, test } from 'vitest'
import { spacesAround } from '../../shared/text/spacing'
import { afterClick, afterPress, afterPut, NOTHING, textBefore, typedNow } from './written'

test.each([
  ['', '', ''],
  ['We meet on Monday.', '', ' '],
  ['We meet on Monday.', '\r', ''],
  ['We meet on Monday.', '{BackSpace}', ' '],
  ['We meet on Monday.', ' x{BackSpace}', ''],
  ['We meet on Monday.', 'x{BackSpace}', ' '],
  ['', 'Dear Ann,', ' '],
  ['', 'Dear Ann (', ''],
  ['', 'She said "', ''],
  ['', 'She said "Yes"', ' '],
  ['', 'x{BackSpace}{BackSpace}', ''],
  ['', 'Dear Ann,{End}', ' '],
  ['', 'Dear Ann,{Left}{Right}', ' '],
  ['', 'Dear Ann,{Left}{Left}{Left}{Left}', ''],
  ['', 'Dear Ann,{Home}', ''],
  ['', 'Dear Ann,{Home}My {End}', ' '],
  ['We meet on Monday.\nSee you.', '{Home}{Left}', ' '],
  ['We meet on Monday.', '{Up}{Down}', ' '],
  ['We meet on Monday.', '{Home}{Shift+Right}I {End}', ' '],
  ['We meet on Monday.', '{Ctrl+Shift+Left}{BackSpace}', ''],
  ['We meet on Monday.', '{Click}both {End}', ' '],
  ['We meet on Monday.', '{Ctrl+Home}', ''],
  ['We meet on Monday.', '{Ctrl+Home}{Ctrl+End}', ' '],
  ['We meet on Monday.', '{Ctrl+z}', ''],
  ['We meet on Monday.', ' x{Ctrl+z}', ' '],
  ['We meet on Monday.', '{Tab}', ''],
  ['We meet on Monday.', '{Tab}{End}{Up}', ''],
])('after the text "%s" and the keys "%s" comes "%s" before the next', (text, keys, blank) => {
  const presses = keys.match(/\{[\w+]+\}|[^{}]/g) ?? []
  const written = presses.reduce(
    (before, key) =>
      key === '{Click}'
        ? afterClick(before)
        : afterPress(before, { chord: key.replace(/[^\w+]/g, ''), character: key.length === 1 ? key : '' }),
    text ? afterPut(text) : NOTHING,
  )
  const before = textBefore(written, false)
  expect(spacesAround('See you there.', { before, after: '' }).before).toBe(blank)
})

test('a text that is taken back leaves what stood in front of it', () => {
  const written = afterPut('See you there.', 'We meet on Monday.')
  expect(afterPress(written, { chord: 'Ctrl+z', character: '' }).before).toBe('We meet on Monday.')
})

test('what is typed in an editor that takes letters for commands says nothing of its text', () => {
  const written = afterPut('We meet on Monday.')
  expect(textBefore(written, true)).toBe('We meet on Monday.')
  expect(textBefore(afterPress(written, { chord: 'j', character: 'j' }), true)).toBe('')
})

test.each([
  ['We', 100, 'a word'],
  ['We,', 100, 'a word'],
  ['We ', 100, 'the next word'],
  ['We', 1000, null],
  ['', 100, null],
])('whoever has typed "%s" %i ms ago is typing %j', (keys, idleMs, expected) => {
  const written = [...keys].reduce(
    (before, key) => afterPress(before, { chord: key, character: key }),
    NOTHING,
  )
  expect(typedNow(written, idleMs)).toBe(expected)
  expect(typedNow(afterPut(keys), idleMs)).toBeNull()
  expect(typedNow(afterPut('We meet.', '', written.before), idleMs)).toBe(expected)
})
