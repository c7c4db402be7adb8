/*
 * Checks that changesOf gives just the fields that differ from the saved account, starting each
 * case from the same filled form.
 */
import { expect, it } from 'vitest'
import { normalizeAccountInfo } from '../../../../shared/account/info'
import { changesOf, type ProfileForm, readSavedProfile, toForm } from './profile-changes'

const saved = readSavedProfile(
  normalizeAccountInfo({
    id: 'a',
    email: 'ada@example.com',
    firstName: 'Ada ',
    lastName: 'Moss',
    company_name: 'Northwind',
    age: 30,
    referralChannel: 'Search Engine (Google)',
    social_links: ['github.com/ada', 'https://github.com/second'],
    persona: 'Short.\n',
  })!,
)
const form = toForm(saved)

it.each<[string, Partial<ProfileForm>, string | null, object]>([
  ['nothing typed', {}, null, {}],
  ['the persona only looked at', {}, 'Short.', {}],
  [
    'a name with odd blanks',
    { name: ' First  Middle Last ' },
    null,
    { name: 'First  Middle Last', firstName: 'First', lastName: 'Middle Last' },
  ],
  ['the same name with odd blanks', { name: 'Ada  Moss ' }, null, {}],
  ['no name', { name: ' ' }, null, { name: '', firstName: '', lastName: '' }],
  ['an age that is being typed', { age: '1' }, null, {}],
  ['an age', { age: '31' }, null, { age: 31 }],
  ['another source', { referralChannel: 'Other', referralDetail: '' }, null, { referralChannel: 'Other' }],
  ['no links', { links: [] }, null, { social_links: [] }],
  ['a new persona', {}, ' Long. ', { persona: 'Long.' }],
  ['a company with a blank', { company: 'Northwind ' }, null, { company_name: 'Northwind ' }],
])('saves for %s just that', (_, typed, persona, changes) => {
  // Each case lays its typed answers over the form; the persona is passed separately, with null
  // for one nobody has written.
  expect(changesOf({ ...form, ...typed }, persona, saved)).toEqual(changes)
})
