import { expect, it } from 'vitest'
import { circleAtEnd, withoutCircle } from './circle'
import { asWrittenBefore, findPart } from './words'

const words = (text: string) => text.split(' ').map((word) => ({ text: word }))
const whole = words('I said no, and then I said yes. And then we left.')

it.each([
  ['And then we', 8],
  ['and THEN, we', 8],
  ['then I said', 4],
  // There twice.
  ['I said', null],
  ['and then', null],
  // Heard otherwise.
  ['end then we', null],
  ['we left.', null],
])('finds the part "%s" of a speech by its first three words', (part, place) => {
  expect(findPart(whole, words(part))).toBe(place)
})

it.each([
  ['Ask what you can do.', 'ask', 'ask what you can do.'],
  ['ask what you can do.', 'Ask', 'Ask what you can do.'],
  ['Task what you can do.', 'ask', 'Task what you can do.'],
  ['', 'ask', ''],
  ['All of it.', undefined, 'All of it.'],
])('begins "%s" as "%s" was written in its sentence', (rest, firstWord, text) => {
  expect(asWrittenBefore(rest, firstWord)).toBe(text)
})

it.each([
  [
    [1, 2, 3, 4, 5],
    [1, 2, 3, 4, 5],
  ],
  [
    [9, 1, 2, 1, 2, 1, 2],
    [9, 1, 2, 1, 2, 1, 2],
  ],
  [
    [9, 0, 0, 0, 0, 0, 0],
    [9, 0],
  ],
  [
    [9, 1, 2, 3, 1, 2, 3, 1, 2, 3],
    [9, 1, 2, 3],
  ],
])('goes round in a circle only once: %j', (pieces, kept) => {
  expect(circleAtEnd(pieces) > 0).toBe(kept.length < pieces.length)
  expect(withoutCircle(pieces)).toEqual(kept)
})
