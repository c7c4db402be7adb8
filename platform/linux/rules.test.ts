/*
 * Checks the rules that turn a text or a few settings into one value: key combinations, the
 * desktop entry, page paths and the key named by an environment variable. The tests call the
 * functions directly and share no state.
 */
import { expect, it } from 'vitest'
import { fnKeycodeOf } from '../../shared/hotkeys/fn-key'
import { parseAccelerator } from './accelerator'
import { formatDesktopEntry } from './desktop-entry'
import { readFnKey } from './fn-key'
import { pageFile } from './page-files'

// The modifiers come back as a sum: Control is 4 and Shift adds 1, so the first case gives 5. An
// unknown part or a missing key makes the whole null.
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

it('writes a desktop entry whose arguments reach the program as they are', () => {
  // A space needs quotes, a quote or dollar sign also a backslash, and the percent sign in "100%"
  // is doubled, while "%u" stays a placeholder.
  const text = formatDesktopEntry({
    name: 'Two\nlines',
    command: ['/opt/My App/node', 'main.js', 'a"b$c', '100%', '%u'],
    contentTypes: ['x-scheme-handler/a'],
    listed: false,
  })
  expect(text).toBe(
    [
      '[Desktop Entry]',
      'Type=Application',
      'Name=Two\\nlines',
      // The value is unescaped once as text and once more as an argument.
      'Exec="/opt/My App/node" main.js "a\\\\"b\\\\$c" "100%%" %u',
      'MimeType=x-scheme-handler/a;',
      'NoDisplay=true',
      '',
    ].join('\n'),
  )
})

it.each([
  ['/index.html', '/page/index.html'],
  ['/a%20b/c.js', '/page/a b/c.js'],
  ['/../secret', null],
  ['/a/%2e%2e/%2E%2E/secret', null],
  ['/..%2fsecret', null],
  ['/%00', null],
  ['/%zz', null],
])('serves %s from %s', (path, expected) => {
  expect(pageFile('/page', path)).toBe(expected)
})

// What names no known key falls back to 127, as if nothing were set.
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
