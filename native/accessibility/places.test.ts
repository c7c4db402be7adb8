import { expect, it } from 'vitest'
import { afterPut, type Fate, hasMovedOn, isTaken, type Now, type Spot } from './places'

const page = { title: 'Chat with Ann', address: 'https://chat/ann?draft=1', fieldName: 'Message' }
const before = { window: 1, ...page }

type Hands = 'still' | 'typing' | 'leaving'
type Change = Partial<ReturnType<Now['look']>>

const moved = (hands: Hands, change: Change = {}, window = 1, from = before) =>
  hasMovedOn(from, {
    window,
    isTouched: hands !== 'still',
    mayHaveLeft: hands === 'leaving',
    look: () => ({ ...from, field: 'has the cursor', ...change }),
  })

it.each<[string, boolean, Hands, Change]>([
  ['a page that rebuilds its field and its title', false, 'still', { field: 'gone', title: 'Ann!' }],
  ['typing on in the field', false, 'typing', {}],
  ['typing on while the page changes', false, 'typing', { field: 'gone', title: 'Ann!' }],
  ['typing from one field into the next', true, 'typing', { field: 'left' }],
  ['a shortcut that leads nowhere', false, 'leaving', {}],
  [
    'a draft that is saved meanwhile',
    false,
    'leaving',
    { address: 'https://chat/ann?draft=2', title: 'Ann!' },
  ],
  ['another field', true, 'leaving', { field: 'left' }],
  ['another conversation in the same field', true, 'leaving', { address: 'https://chat/bob' }],
  ['a field that was rebuilt', false, 'leaving', { field: 'gone' }],
  ['another page', true, 'leaving', { field: 'gone', address: 'https://chat/ann?draft=2' }],
  ['another field in the place of the old one', true, 'leaving', { field: 'gone', fieldName: 'Search' }],
])('sees in %s: moved on %j', (_, expected, hands, change) => expect(moved(hands, change)).toBe(expected))

it('goes by the window first, and by the keys alone where a program shows no field', () => {
  expect(moved('still', {}, 2)).toBe(true)
  const hidden = { field: 'never shown', title: 'Ann is typing' } as const
  expect([moved('still', hidden), moved('typing', hidden), moved('leaving', hidden)]).toEqual([
    false,
    false,
    true,
  ])
})

it.each([
  ['notes.txt (modified) - Editor', true],
  ['*notes.txt - Editor', false],
  ['(13) notes.txt - Editor', false],
  ['letter.txt - Editor', true],
])('goes by the title %j where the field is gone and there is no address: moved on %j', (title, expected) => {
  const bare = { window: 1, title: '(2) notes.txt - Editor', address: null, fieldName: null }
  expect(moved('leaving', { title, field: 'gone' }, 1, bare as never)).toBe(expected)
})

it.each([
  ['spoken at the same place', 'Dear Ann, ', 'Dear Ann, we meet. '],
  ['spoken further on', 'Dear Ann, thank you', 'Dear Ann, we meet. thank you'],
  ['spoken further ahead', 'Dear', 'Dear'],
])('puts a later text behind an earlier one: %s', (_, before, now) => {
  const spoken = { location: before.length, length: 0, before: before.slice(-12), after: '' }
  const spot = afterPut(spoken, 10, 'we meet. ')
  expect(spot.location).toBe(now.length)
  expect(now.endsWith(spot.before.slice(-12))).toBe(true)
})

it.each<[boolean, string, Partial<Spot>, Partial<Spot>?]>([
  [true, 'a word that was selected since', { length: 3 }],
  [true, 'more of what was selected at the release', { length: 8 }, { length: 3 }],
  [true, 'another word than the selected one', { location: 5, before: 'Dear ', length: 3 }, { length: 3 }],
  [false, 'what was selected at the release', { length: 3 }, { length: 3 }],
  [false, 'nothing, behind what was typed since', { location: 20, before: 'Dear Ann, and thanks' }],
])('puts a text on the card rather than over something: %j for %s', (expected, _, change, before) => {
  const spot = { location: 10, length: 0, before: 'Dear Ann, ', after: '', ...before }
  expect(isTaken(spot, { ...spot, ...change }, null)).toBe(expected)
})

it('knows the place of a click by the words before it, however much of the text they are', () => {
  const spot = { location: 40, length: 0, before: 'so we meet at the station at noon', after: '' }
  const same = { ...spot, before: `Dear Ann, ${spot.before}` }
  const clicks = [spot, same, { ...spot, location: 12 }, { ...spot, before: 'we meet at the station' }]
  expect(clicks.map((now) => isTaken(spot, now, 'gone'))).toEqual([false, false, true, true])
})

it.each<[boolean, string, Partial<Spot>, Fate?]>([
  [false, 'typed on at the end', { location: 32, before: 'Hello Ann, thank you so much for' }],
  [false, 'mended a word and gone back there', { location: 28, before: 'Helo Ann, thank you so much\u00a0' }],
  [true, 'mended a word', { location: 3, before: 'Hel', after: 'o ' }],
  [true, 'mended one typed since', { location: 31, before: 'Hello Ann, thank you so much fo', after: 'r ' }],
  [true, 'gone to another letter in the same field', { location: 10, before: 'Hello Bob,' }],
  [true, 'gone to another paragraph that reads the same', {}, 'left'],
])(
  'puts a text on the card %j for who has clicked and %s',
  (expected, _, change, fate = 'has the cursor') => {
    const spot = { location: 29, length: 0, before: 'Hello Ann, thank you so much ', after: '' }
    expect(isTaken(spot, { ...spot, ...change }, fate)).toBe(expected)
  },
)
