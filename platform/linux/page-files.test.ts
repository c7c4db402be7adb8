/*
 * Checks which file a requested path leads to, and that escaped dots, slashes and null bytes yield
 * none.
 */
import { expect, it } from 'vitest'
import { pageFile } from './page-files'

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
