import { expect, test } from 'vitest'
import { findCookie, parseDisplay } from './authority'

test.each([
  [':1', '', '1'],
  ['unix:0.0', '', '0'],
  ['localhost:10.0', 'localhost', '10'],
])('the name %s tells the host and the display', (name, host, display) =>
  expect(parseDisplay(name)).toEqual({ host, display }),
)

/** As xauth writes it: a number for the kind of address, then fields that each begin with their length. */
function entry(address: string, display: string, name: string, cookie: string): Buffer {
  const fields = [address, display, name, cookie].map((text) =>
    Buffer.concat([Buffer.from([0, text.length]), Buffer.from(text)]),
  )
  return Buffer.concat([Buffer.from([1, 0]), ...fields])
}

test('the cookie is the one for this display, and for this computer where several share the file', () => {
  const file = Buffer.concat([
    entry('desk', '0', 'MIT-MAGIC-COOKIE-1', 'desk 0'),
    entry('desk', '1', 'XDM-AUTHORIZATION-1', 'another way'),
    entry('desk', '1', 'MIT-MAGIC-COOKIE-1', 'desk 1'),
    entry('laptop', '1', 'MIT-MAGIC-COOKIE-1', 'laptop 1'),
  ])
  const find = (display: string, computer: string) => {
    const cookie = findCookie(file, display, computer)
    return cookie && Buffer.from(cookie).toString()
  }
  expect(find('1', 'laptop')).toBe('laptop 1')
  expect(find('1', 'renamed since')).toBe('desk 1')
  expect(find('2', 'desk')).toBeNull()
})
