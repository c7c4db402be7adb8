import { expect, it } from 'vitest'
import { formatDesktopEntry } from './desktop-entry'

it('writes a desktop entry whose arguments reach the program as they are', () => {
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
