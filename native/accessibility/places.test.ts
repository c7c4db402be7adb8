import { expect, it } from 'vitest'
import { hasMovedOn, type Now } from './places'

const page = { title: 'Chat with Ann', address: 'https://chat/ann?draft=1', fieldName: 'Message' }
const before = { window: 1, ...page }
const bare = { title: '(2) notes.txt - Editor', address: null, fieldName: null }

type Change = Partial<ReturnType<Now['look']>>

it.each<[string, boolean, { window?: number; isTouched?: boolean } & Change]>([
  ['another window', true, { window: 2 }],
  [
    'a page that rebuilds its field and changes its title, with still hands',
    false,
    { field: 'gone', title: 'Ann!' },
  ],
  ['typing on in the field', false, { isTouched: true }],
  [
    'a draft that is saved meanwhile',
    false,
    { isTouched: true, address: 'https://chat/ann?draft=2', title: 'Ann!' },
  ],
  ['another field', true, { isTouched: true, field: 'left' }],
  ['another conversation in the same field', true, { isTouched: true, address: 'https://chat/bob' }],
  ['a field that was rebuilt', false, { isTouched: true, field: 'gone' }],
  ['another page', true, { isTouched: true, field: 'gone', address: 'https://chat/ann?draft=2' }],
  [
    'another field in the place of the old one',
    true,
    { isTouched: true, field: 'gone', fieldName: 'Search' },
  ],
])('sees in %s: moved on %j', (_, moved, { window = 1, isTouched = false, ...change }) => {
  const look = () => ({ ...page, field: 'has the cursor' as const, ...change })
  expect(hasMovedOn(before, { window, isTouched, look })).toBe(moved)
})

it.each([
  ['notes.txt (modified) - Editor', true],
  ['*notes.txt - Editor', false],
  ['(13) notes.txt - Editor', false],
  ['letter.txt - Editor', true],
])('goes by the title %j where a program shows nothing else: moved on %j', (title, moved) => {
  const look = () => ({ ...bare, title, field: 'gone' as const })
  expect(hasMovedOn({ window: 1, ...bare }, { window: 1, isTouched: true, look })).toBe(moved)
})
