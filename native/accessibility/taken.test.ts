import { expect, it } from 'vitest'
import { isHandled, isTaken } from './taken'

/** As Chromium asks: [where the cursor was, requests, what became of the text]. */
it.each([
  ['no field', 'fftfff', 'nowhere'],
  ['no field, the other way', 'ftffff', 'nowhere'],
  ['a field that can only be read', 'ftffff', 'nowhere'],
  ['a page that is busy', 'ftf', 'awaited'],
  ['a page that is busy, the other way', 'fftf', 'awaited'],
  ['a field', 'fftffffffffft', 'taken'],
  ['a field, the other way', 'ftfffffffffft', 'taken'],
  ['a script that reads by itself', 'fftfffffft', 'taken'],
  ['the address bar', 'ffft', 'taken'],
  ['the search in a page', 'fffft', 'taken'],
  ['no field, with a Russian keyboard', 'fff', 'nowhere'],
  ['a field, with a Russian keyboard', 'ffffffffft', 'taken'],
  ['a busy page, with a Russian keyboard', '', 'awaited'],
])('tells what became of a text after the key: %s', (_, asked, expected) => {
  const found = isTaken(asked, true) ? 'taken' : isHandled(asked) ? 'nowhere' : 'awaited'
  expect(found).toBe(expected)
})

it('believes the first reading of any other program', () => {
  expect([isTaken('f', false), isTaken('ft', false)]).toEqual([false, true])
})
