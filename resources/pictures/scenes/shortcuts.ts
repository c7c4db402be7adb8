// Talking with the key held, and hands-free after two taps.

import { along, blinks, voice } from '../movement'
import { faded, line, paint } from '../paint'
import { card, keycap, widget, written } from '../things'
import { figure, fromRest, reaching, type Scene } from './scene'

/**
 * Widths of the lines on the page; their number also divides the speaking time.
 */
const LINES = [124, 130, 78]

/** Words that are written while somebody speaks, and make room for the next. */
function page(time: number, from: number, to: number, cleared: number): string {
  // Every line gets the same share, whatever its width, and starts when the one above is complete.
  // From 1.4 to 3.7 that is about 0.77 seconds each.
  const each = (to - from) / LINES.length
  const lines = LINES.map((width, index) =>
    written(
      20,
      26 + index * 25,
      width,
      along(time, [from + index * each, 0], [from + (index + 1) * each, 1]),
    ),
  )
  // The fade takes 0.3 seconds, so `cleared` must lie at least that far before the end of the
  // scene, or the text would vanish with a jump.
  return card(260, 24, 170, 114, faded(1 - along(time, [cleared, 0], [cleared + 0.3, 1]), ...lines))
}

const ON_KEY = { at: [160, -84], elbow: [6, -32] } as const

/** Holds the key, speaks, and lets go. */
export const hold: Scene = {
  seconds: 6,
  opens: 4.6,
  stays: 1.5,
  draw(time) {
    const reach = along(time, [0.4, 0], [0.85, 1], [3.9, 1], [4.35, 0])
    // Goes down just after the hand has arrived at 0.85 and is up at 3.72, before the hand leaves
    // at 3.9. Key and hand share this value, so the finger stays on the key.
    const pressed = along(time, [0.86, 0], [0.98, 1], [3.6, 1], [3.72, 0])
    const listens = along(time, [0.95, 0], [1.2, 1], [3.7, 1], [3.95, 0])
    const loud = (ago: number) => voice(time - ago, 1.2, 3.5)
    const glad = along(time, [3.9, 0], [4.3, 1], [5.1, 1], [5.4, 0])
    return [
      page(time, 1.4, 3.7, 5.4),
      widget(430, 154, listens, loud),
      keycap(262, 262, 'Fn', pressed),
      figure(136, {
        tailSide: -1,
        look: [0.6 * reach, 0.2 * reach],
        tilt: 3 * reach,
        mouth: loud(0),
        eyes: glad > 0.5 ? 'happy' : 'open',
        blinks: blinks(time, 0.35, 2.4, 5.7),
        tail: reach,
        right: fromRest({ ...ON_KEY, at: [160, -84 + pressed * 11] }, reach),
      }),
    ].join('')
  },
}

/** Taps the key twice, leans back and goes on speaking. */
export const handsFree: Scene = {
  seconds: 6.6,
  opens: 5.2,
  stays: 1.5,
  draw(time) {
    // The hand forgets the key while it lies behind the head.
    const reach = along(time, [0.3, 0], [0.7, 1], [3, 1], [3.2, 0])
    const tap = (from: number) => along(time, [from, 0], [from + 0.08, 1], [from + 0.14, 1], [from + 0.22, 0])
    // The taps last from 0.72 to 0.94 and from 1.06 to 1.28. They must not overlap, or the sum
    // would exceed 1 and push the key too deep.
    const pressed = tap(0.72) + tap(1.06)
    const back = along(time, [1.4, 0], [1.8, 1], [5.3, 1], [5.7, 0])
    const listens = along(time, [1.3, 0], [1.55, 1], [4.9, 1], [5.15, 0])
    const loud = (ago: number) => voice(time - ago, 2, 4.7)
    // Small strokes that burst from the key 0.04 seconds after each tap begins. Within 0.3 seconds
    // they move outwards and thin from 6 to 1; halfway `near` is 10 and the stroke 3.5.
    const rays = [0.76, 1.1].map((from) => {
      const out = (time - from) / 0.3
      if (out <= 0 || out >= 1) return ''
      const near = 6 + out * 8
      return line(
        `M${366 + near / 2} ${266 - near}l9 -9M${376 + near} 288h12M${336 + near / 3} ${256 - near}l4 -12`,
        paint.accent,
        5 * (1 - out) + 1,
      )
    })
    const behind = { at: [66, -186], elbow: [87, 30] } as const
    // Hovers 8 units higher than in `hold`, yet is pressed down to the same -73. The pose then
    // blends this hand towards `behind`: once `back` is 1, `reach` can drop unseen, and the arm
    // later returns to rest instead of to the key.
    const onKey = { ...ON_KEY, at: [160, -92 + pressed * 19] } as const
    return [
      page(time, 2.2, 4.8, 6),
      widget(430, 154, listens, loud),
      keycap(262, 262, 'Fn', pressed),
      ...rays,
      figure(136, {
        tailSide: -1,
        look: [0.6 * reach * (1 - back) + 0.2 * back, 0.2 * reach * (1 - back) - 0.2 * back],
        tilt: 3 * reach * (1 - back) - 4 * back,
        mouth: loud(0),
        eyes: back > 0.5 && (time < 2 || time > 4.7) ? 'happy' : 'open',
        blinks: blinks(time, 0.25, 3.2, 6.2),
        tail: back,
        left: fromRest(behind, back),
        right: reaching(fromRest(onKey, reach), behind, back),
      }),
    ].join('')
  },
}
