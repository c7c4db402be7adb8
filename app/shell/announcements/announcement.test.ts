/*
 * Checks what makes an announcement file acceptable and which addresses yield a video id. Rows are
 * laid over a valid announcement, so the outcome comes from the fields that a row names.
 */
import { describe, expect, it } from 'vitest'
import { type Announcement, parseAnnouncement, youtubeVideoId } from './announcement'

const news: Announcement = { id: 'a', title: 'News', body: 'Much is new.' }
/**
 * Wraps one labelled button; given nothing more, it has neither link nor command and must be
 * refused.
 */
const action = (more: object) => ({ actions: [{ label: 'Go', ...more }] })
/**
 * Valid as a button, yet refused as the sole one of a persistent announcement, which needs another
 * way out.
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
    expect(parseAnnouncement({ ...news, ...more })).toMatchObject({ id: 'a' })
  })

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
    // A single wrong field voids the whole file; it isn't shown without that field.
    expect(parseAnnouncement({ ...news, ...more })).toBeNull()
  })

  it.each([
    ['https://youtu.be/abc_DEF-123', 'abc_DEF-123'],
    ['https://www.youtube.com/watch?v=abcdef', 'abcdef'],
    ['https://www.youtube-nocookie.com/embed/abcdef/more', 'abcdef'],
    ['https://youtu.be/abcde', null],
    ['https://cdn.example/film.mp4', null],
  ])('finds the video of %s', (address, id) => {
    // An id needs at least six characters: 'abcdef' passes, 'abcde' doesn't. In a path it ends at
    // the next slash.
    expect(youtubeVideoId(address)).toBe(id)
  })
})
