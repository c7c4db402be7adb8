/*
 * Checks how one account record is drawn from the differing shapes of the payload, mostly through
 * a table of small payloads with the fields expected from each. The cases fix which value wins
 * when several are present, and what stands in when none is usable.
 */
import { describe, expect, it } from 'vitest'
import { DEFAULT_SHORTCUT_SETTINGS, DEFAULT_TALK_SHORTCUT } from '../hotkeys/account'
import { extractHasOnboarded, normalizeAccountInfo } from './info'

/**
 * The least that is accepted; cases spread it so that the field under test is the only thing that
 * varies.
 */
const person = { id: 'a', email: 'a@b.c' }

describe('normalizeAccountInfo', () => {
  it('is null without an id or an e-mail', () => {
    expect([null, 'x', 5, [], { id: 'a' }, { email: 'a@b.c' }].map(normalizeAccountInfo)).toEqual(
      Array(6).fill(null),
    )
  })

  // Fields are searched container by container, the record itself before its `user`. The id is the
  // exception: `userUid` is sought everywhere before `uid`, and `uid` before `id`. An empty text
  // ends a search, and so does an explicit null for a shortcut, which is why neither gives way to
  // the value in `user`.
  it.each([
    [
      'a uid in `user` beats an id of another name nearby',
      { uid: 'near', email: 'e', user: { userUid: 'far' } },
      { user: { id: 'far' } },
    ],
    ['an empty uid gives way to the next name', { userUid: '', uid: 'u', email: 'e' }, { user: { id: 'u' } }],
    [
      'a bare id gets its prefix',
      { id: 'ab'.repeat(12), email: 'e' },
      { user: { id: `user_${'ab'.repeat(12)}` } },
    ],
    [
      'a nearer container beats a better name',
      { ...person, first_name: 'Near', user: { firstName: 'Far' } },
      { user: { name: 'Near' }, data: { firstName: 'Near' } },
    ],
    [
      'an empty text hides a later one',
      { ...person, defaultTone: '', user: { defaultTone: 't' } },
      { data: { defaultTone: undefined } },
    ],
    ['a blank plan is free', { ...person, plan: ' ' }, { user: { plan: 'free' } }],
    ['a plan is trimmed', { ...person, plan: ' pro ' }, { user: { plan: 'pro' } }],
    [
      'text is no boolean and no number',
      { ...person, emailVerified: 'true', age: '30' },
      { user: { emailVerified: false }, data: { age: undefined } },
    ],
    [
      'lists keep their texts',
      { ...person, social_links: ['a', 1, null] },
      { data: { social_links: ['a'] } },
    ],
    [
      'shortcuts come as JSON text too',
      { ...person, useOneKeyForBoth: false, talkShortcut: '{"key":"Option","side":"left","trigger":"hold"}' },
      { data: { talkShortcut: { key: 'Option', side: 'left' } } },
    ],
    [
      'an explicit null shortcut is the default',
      { ...person, talkShortcut: null, user: { talkShortcut: { key: 'Shift', trigger: 'hold' } } },
      { data: { talkShortcut: DEFAULT_TALK_SHORTCUT } },
    ],
    ['no shortcuts are the defaults', person, { data: DEFAULT_SHORTCUT_SETTINGS }],
    [
      'only real answers to rating prompts count',
      { ...person, ratings: { a: 'x', b: {}, c: { lastActionAt: ' ' }, d: { lastActionAt: ' now ' } } },
      { data: { ratingPromptActions: { d: 'now' } } },
    ],
  ])('%s', (_, payload, expected) => {
    // Compares only the fields that a row names; the others may hold anything.
    expect(normalizeAccountInfo(payload)).toMatchObject(expected)
  })
})

// Null means that neither spelling of the flag was found, which must stay distinct from an
// explicit false.
it('tells an unfinished onboarding from one that the account does not mention', () => {
  expect(
    [{ user: { hasOnboarded: false } }, { has_onboarded: true }, {}, null].map(extractHasOnboarded),
  ).toEqual([false, true, null, null])
})
