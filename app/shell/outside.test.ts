// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest'
import { mapEventDetailToState, mapSnapshotToState, shouldAutoCheckOnMount } from '../api/updates/auto-update'
import { type Announcement, parseAnnouncement, youtubeVideoId } from './announcements/announcement'
import { isSemverLessThan } from './updates/minimum-version'

/**
 * The least that passes as an announcement. The cases below spread their own fields over it, so a
 * refusal comes from the field that the case changes.
 */
const news: Announcement = { id: 'a', title: 'News', body: 'Much is new.' }
/**
 * Makes a single button with a label. With an empty object the button has a label and nothing to
 * do.
 */
const action = (more: object) => ({ actions: [{ label: 'Go', ...more }] })
/**
 * A valid button by itself, so three of them are refused for their number alone.
 */
const restart = { label: 'Restart', command: 'restart-to-update' }

describe('an announcement', () => {
  it.each([
    [
      'with a picture and a page',
      { imageUrl: 'https://cdn.example/a.png', ...action({ href: 'app://styles/' }) },
    ],
    [
      'that stays, with a way out',
      { persistent: true, actions: [restart, { label: 'Later', command: 'dismiss' }] },
    ],
  ])('%s is shown', (_, more) => {
    // Only the id is compared; the point is that the result is not null.
    expect(parseAnnouncement({ ...news, ...more })).toMatchObject({ id: 'a' })
  })

  // Each row breaks one rule. The lone restart button matters together with `persistent`: the same
  // button passes above once a 'dismiss' button stands beside it.
  it.each([
    ['an empty title', { title: '' }],
    ['a picture without encryption', { imageUrl: 'http://cdn.example/a.png' }],
    ['three buttons', { actions: [restart, restart, restart] }],
    ['a button that does two things', action({ href: 'https://a.example', command: 'dismiss' })],
    ['a button that does nothing', action({})],
    ['a page that is not there', action({ href: 'app://account' })],
    ['a link that runs something', action({ href: 'javascript:alert(1)' })],
    ['no way out but the restart', { persistent: true, actions: [restart] }],
    ['a text where a flag belongs', { persistent: 'yes' }],
  ])('with %s is none', (_, more) => {
    expect(parseAnnouncement({ ...news, ...more })).toBeNull()
  })

  // Six characters are enough for an id and five are not: 'abcdef' is found, 'abcde' gives null.
  // What follows the id in the path is cut off.
  it.each([
    ['https://youtu.be/abc_DEF-123', 'abc_DEF-123'],
    ['https://www.youtube.com/watch?v=abcdef', 'abcdef'],
    ['https://www.youtube-nocookie.com/embed/abcdef/more', 'abcdef'],
    ['https://youtu.be/abcde', null],
    ['https://cdn.example/film.mp4', null],
  ])('finds the video of %s', (address, id) => {
    expect(youtubeVideoId(address)).toBe(id)
  })
})

// Parts are compared as numbers: 2 is less than 10, though '2' sorts after '10' as text. A missing
// part counts as zero, so 1.2 equals 1.2.0, and what follows '-' or '+' is ignored. 'dev' counts
// as older than 0.1.
it.each([
  ['1.2.3', '1.10.0', true],
  ['1.10.0', '1.9.9', false],
  ['1.2', '1.2.0', false],
  ['1.2.3-beta.1', '1.2.3', false],
  ['1.2.3+7', '1.2.4', true],
  ['dev', '0.1', true],
])('takes version %s for older than %s: %s', (current, other, older) => {
  expect(isSemverLessThan(current, other)).toBe(older)
})

describe('an update', () => {
  // A fixed clock makes the limit exact. A check 59 minutes ago is recent enough, one exactly 60
  // minutes ago is not. An unreadable date or a last error asks for a new check at once, while a
  // downloaded update asks for none, even without a date.
  const now = Date.parse('2026-01-01T12:00:00Z')
  it.each([
    ['idle', '2026-01-01T11:01:00Z', false],
    ['idle', '2026-01-01T11:00:00Z', true],
    ['not-available', 'some day', true],
    ['error', '2026-01-01T11:59:00Z', true],
    ['downloaded', null, false],
  ] as const)('is looked for when the last state was %s of %s: %s', (status, lastCheckedAt, wanted) => {
    const snapshot = { status, lastCheckedAt, version: null, percent: null, message: null }
    expect(shouldAutoCheckOnMount(snapshot, now)).toBe(wanted)
  })

  it('is told alike by a push and by a snapshot, and an unknown push tells nothing', () => {
    const info = { version: '2.0.0' }
    expect(mapEventDetailToState({ state: 'downloaded', info })?.state).toEqual({
      status: 'downloaded',
      ...info,
    })
    const snapshot = {
      status: 'downloaded',
      ...info,
      percent: null,
      message: null,
      lastCheckedAt: null,
    } as const
    // The null fields have to be left out, since `toEqual` overlooks undefined but not null.
    expect(mapSnapshotToState(snapshot)).toEqual({ status: 'downloaded', ...info })
    // An unknown push gives null, not 'idle', so it can be told apart from a real state. A missing
    // snapshot, in contrast, is 'idle'.
    expect(mapEventDetailToState({ state: 'exploded' })).toBeNull()
    expect(mapSnapshotToState(null)).toEqual({ status: 'idle' })
  })
})
