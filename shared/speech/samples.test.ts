/*
 * Checks merging across an empty chunk, and from starts at (5) and beyond (9) the end.
 */
import { expect, test } from 'vitest'
import { mergeInt16Chunks } from './samples'

test('sound is put together from any sample on', () => {
  const chunks = [Int16Array.of(1, 2), Int16Array.of(), Int16Array.of(3, 4, 5)]
  for (const from of [0, 1, 2, 3, 5, 9])
    expect([...mergeInt16Chunks(chunks, from)]).toEqual([1, 2, 3, 4, 5].slice(from))
})
