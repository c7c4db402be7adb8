import { expect, it } from 'vitest'
import { circleAtEnd, withoutCircle } from './circle'
import { readVocabulary } from './models'
import { asWrittenBefore, findPart, withoutQuotes } from './words'
import { textOf } from './writer'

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

it('takes no sentence for another one that begins alike', () => {
  const text = words("Well, I am going to the bank now. I'm going to call you from there.")
  expect(findPart(text, words('I am going to call you from there.'))).toBe(null)
  expect(findPart(text, words("I'm going to call him from there."))).toBe(8)
})

it.each([
  ['Ask what you can do.', 'ask', 'ask what you can do.'],
  ['ask what you can do.', 'Ask', 'Ask what you can do.'],
  ['Task what you can do.', 'ask', 'Task what you can do.'],
  ['', 'ask', ''],
  ['“Dear friends', 'Dear', '“Dear friends'],
  ['Dear friends', '“dear', 'dear friends'],
  ['All of it.', undefined, 'All of it.'],
])('begins "%s" as "%s" was written in its sentence', (rest, firstWord, text) => {
  expect(asWrittenBefore(rest, firstWord)).toBe(text)
})

it.each([
  ['"I will be late."', 'I will be late.'],
  ['“I will be late.”', 'I will be late.'],
  ['"Yes," he said, "I will."', '"Yes," he said, "I will."'],
  ['He said "yes"', 'He said "yes"'],
])('puts no whole text in quotation marks: %s', (text, without) => {
  expect(withoutQuotes(text)).toBe(without)
})

it('writes no notes, and no hyphens of old books', () => {
  const vocabulary = readVocabulary()
  const pieces = ['▁', '<0xE2>', '<0x99>', '<0xAA>', '▁Good', '-', 'by', 'e', '▁to', '-', 'day']
  expect(textOf(pieces.map((piece) => vocabulary.indexOf(piece)))).toBe('Goodbye today')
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
