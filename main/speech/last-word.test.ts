/*
 * Feeds made-up sound to the filter that decides how much still belongs to a take after the key is
 * released, and counts the milliseconds it lets through. Most cases drive `createLastWord`
 * directly with lengths in samples, so no clock is involved. The final one goes through
 * `hearLastWord` under fake timers, because there the wait itself matters.
 */
import { expect, it, vi } from 'vitest'
import { createRuntimeClock, steadyNow } from '../../shared/clock'
import { createLastWord, hearLastWord } from './last-word'

const MS = 16
const LOUD = 20_000

/** Pieces of sound as [milliseconds, loud or not], in chunks as the microphone gives them. */
function speak(pieces: [ms: number, isLoud: boolean][]): Int16Array[] {
  // The soft value of 100 lies between `audible` (50) and `loud` (10,000), so it counts as quiet
  // but may still be held back as doubtful. True silence would pass straight through.
  const sound = pieces.flatMap(([ms, isLoud]) => Array<number>(ms * MS).fill(isLoud ? LOUD : 100))
  const chunks: Int16Array[] = []
  for (let at = 0; at < sound.length; at += 20 * MS)
    chunks.push(Int16Array.from(sound.slice(at, at + 20 * MS)))
  return chunks
}

it('lets silence through at once', () => {
  const word = createLastWord({ quiet: 0, late: 0, loud: LOUD / 2, audible: 50 })
  // These 300 ms stay below the 340 ms that end a word. Zeros are softer than `audible`, so even
  // past the 150 ms pause nothing is held back and each chunk returns whole.
  const taken = Array.from({ length: 15 }, () => word.take(new Int16Array(20 * MS)).length / MS)
  expect(taken).toEqual(Array(15).fill(20))
})

// Expected lengths follow from three limits. 100 ms loud plus 340 ms of quiet gives 440; the soft
// end would reach 590 but is cut at 500. After a pause, 100 + 150 = 250 are kept, while the 50 ms
// held as doubtful are dropped once it gets loud again. With 200 ms late, the 400 ms of earlier
// quiet end nothing, so 200 + 340 = 540.
it.each<[string, { quiet?: number; late?: number }, [number, boolean][], number]>([
  [
    'ends the word that still sounds',
    {},
    [
      [100, true],
      [400, false],
    ],
    440,
  ],
  [
    'hears its soft end',
    {},
    [
      [100, true],
      [100, false],
      [50, true],
      [400, false],
    ],
    500,
  ],
  [
    'leaves out what is said after a pause',
    {},
    [
      [100, true],
      [200, false],
      [200, true],
    ],
    250,
  ],
  [
    'leaves out what follows a pause from before',
    { quiet: 160 },
    [
      [40, false],
      [200, true],
    ],
    0,
  ],
  ['ends at once after a long silence', { quiet: 400 }, [[100, true]], 0],
  ['does not go on for whoever just goes on', {}, [[900, true]], 500],
  [
    'hears what was spoken before the release and comes late',
    { quiet: 400, late: 200 },
    [
      [200, true],
      [400, false],
    ],
    540,
  ],
])('%s', (_, { quiet = 0, late = 0 }, spoken, takenMs) => {
  const word = createLastWord({
    quiet: quiet * MS,
    late: late * MS,
    loud: LOUD / 2,
    audible: 50,
  })
  const taken = speak(spoken).map((chunk) => word.take(chunk))
  expect(taken.reduce((sum, piece) => sum + piece.length, 0) / MS).toBe(takenMs)
  // Whatever was doubtful has been given out or dropped by now, so a second `end` yields nothing.
  expect([word.isOver(), word.end().length]).toEqual([true, 0])
})

it('waits for words from before the release that a busy computer has not delivered yet', async () => {
  // 600 ms of sound are outstanding, too much to rule out whole words, so only the limit of 500 ms
  // after the release could end the wait. The 300 ms that pass stay below it.
  vi.useFakeTimers()
  const spokenMs = 600
  const released = { sound: [], loudest: 0, lastSoundAt: steadyNow() - spokenMs, clock: createRuntimeClock() }
  const word = hearLastWord(released)
  await vi.advanceTimersByTimeAsync(300)
  const taken = speak([[spokenMs, true]]).map(word.take)
  vi.useRealTimers()
  expect(taken.reduce((sum, piece) => sum + piece.length, 0) / MS).toBe(spokenMs)
})
