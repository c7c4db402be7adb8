// The pictures at the head of pages: calm enough to stay beside what one reads.

import { along, blinks, voice } from '../movement'
import { box, faded, moved, paint } from '../paint'
import { card, mug, widget, written } from '../things'
import { figure, fromRest, type Scene } from './scene'

/** A calm day: something warm in the hand, and the page fills while it talks. */
export const calmDay: Scene = {
  seconds: 13.8,
  opens: 4.6,
  draw(time) {
    // Two sentences, joined by taking the louder. The mouth follows `loud(0)`, while the widget
    // gets the function itself and can ask how loud it was some moments ago.
    const loud = (ago: number) => Math.max(voice(time - ago, 0.7, 2.2), voice(time - ago, 2.6, 3.9))
    const listens = along(time, [0.4, 0], [0.65, 1], [4.2, 1], [4.45, 0])
    // One value lifts both hands and the mug, from -45 to -130 and from -24 to -114. Changing one
    // of these distances alone would pull the mug out of the hands.
    const sip = along(time, [8.6, 0], [9.2, 1], [10.1, 1], [10.7, 0])
    // No line shrinks back by itself: the fade from 13.2 to 13.5 hides them all, and at 0 they
    // start empty again.
    const grow = (from: number) => along(time, [from, 0], [from + 0.8, 1])
    return [
      card(
        12,
        60,
        160,
        136,
        faded(
          along(time, [13.2, 1], [13.5, 0]),
          written(20, 28, 62, grow(0.9), paint.accent),
          written(20, 54, 120, grow(1.5)),
          written(20, 76, 104, grow(2.7)),
          written(20, 98, 72, grow(3.3)),
        ),
      ),
      widget(172, 212, listens, loud),
      figure(290, {
        tailSide: -1,
        look: [0.5 * sip - 0.5, 0.1],
        mouth: loud(0) * 0.8,
        eyes: sip > 0.6 ? 'closed' : 'open',
        blinks: blinks(time, 0.3, 2.4, 5.6, 7.9, 12),
        left: { at: [27, -45 - sip * 85], elbow: [40, 2 + sip * 40] },
        right: { at: [27, -45 - sip * 85], elbow: [40, 2 + sip * 40] },
        lap: moved(0, -24 - sip * 90, mug),
        before: true,
      }),
    ].join('')
  },
}

const BARS = [48, 82, 70, 124, 176]
/**
 * Paired with BARS by index, so both lists need the same length.
 */
const WAVE = [46, 84, 132, 84, 46]

/** The wave of the voice settles and grows into a chart. */
export const growth: Scene = {
  seconds: 12,
  opens: 3.2,
  draw(time) {
    const speaks = (ago: number) => voice(time - ago, 0.5, 1.6)
    const proud = along(time, [2, 0], [2.5, 1], [5, 1], [5.5, 0])
    // Each bar starts 0.1 seconds after its neighbour: the last rises from 2.1 to 2.7. All are a
    // wave again at 11.3, before the loop closes at 12.
    const chart = (index: number) =>
      along(time, [1.7 + index * 0.1, 0], [2.3 + index * 0.1, 1], [10.7, 1], [11.3, 0])
    return [
      ...BARS.map((height, index) => {
        const wave = WAVE[index]! * (0.7 + 0.45 * speaks(index * 0.06))
        // Blends from the wave's height to the chart's. The last bar ends at 26 + 176 = 202 units.
        const size = wave + (26 + height - wave) * chart(index)
        // In the wave a bar is centred on 190; in the chart its foot stands on 327. The last one
        // then has its middle at 327 - 101 = 226 and its top at 125.
        const middle = 190 + (327 - size / 2 - 190) * chart(index)
        const colour = index === 4 ? paint.pro : index % 2 ? paint.accent : paint.basic
        return box(252 + index * 37, middle - size / 2, 26, size, 13, colour)
      }),
      figure(124, {
        tailSide: -1,
        look: [0.5 + 0.2 * proud, 0.1 - 0.4 * proud],
        tilt: -4 * proud,
        mouth: Math.max(speaks(0), 0.8 * proud),
        blinks: blinks(time, 0.3, 3.9, 6.3, 8.9, 11.6),
        tail: proud,
        right: fromRest({ at: [106, -120], elbow: [10, 32], turn: 6, shape: 'thumb' }, proud),
      }),
    ].join('')
  },
}
