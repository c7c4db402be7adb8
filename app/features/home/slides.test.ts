/*
 * Checks that readSlides drops unusable entries and reads a record in place of a list as empty.
 */
import { expect, it } from 'vitest'
import { readSlides } from './slides'

it('shows only slides with a title and the id of a video', () => {
  const slide = { id: 1, title: 'Speak', youtubeVideoId: 'abc_DEF-123' }
  // 'abc/DEF?123' has the right length of 11, so its characters alone rule it out.
  const broken = [
    { ...slide, title: ' ' },
    { ...slide, youtubeVideoId: 'short' },
    { ...slide, youtubeVideoId: 'abc/DEF?123' },
    { ...slide, id: undefined },
    null,
  ]
  expect(readSlides([...broken, slide])).toEqual([slide])
  expect(readSlides({ slides: [slide] })).toEqual([])
})
