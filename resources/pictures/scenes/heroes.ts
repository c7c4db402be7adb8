import { along, blink, swing, voice } from '../movement'
import { box, d, faded, line, paint } from '../paint'
import { card, mug, widget, written } from '../things'
import { figure, type Scene } from './scene'

/** A calm day: something warm in the hand, and the page fills while it talks. */
export const calmDay: Scene = {
  seconds: 7.2,
  draw(time) {
    const loud = (ago: number) => 0.8 * Math.max(voice(time - ago, 0.6, 2.2), voice(time - ago, 2.5, 3.9))
    const sip = along(time, [4.3, 0], [4.9, 1], [5.7, 1], [6.3, 0])
    const grow = (from: number) => along(time, [from, 0], [from + 0.9, 1])
    const cleared = 1 - along(time, [6.5, 0], [6.9, 1])
    const steam = (x: number, phase: number) => {
      const rise = (time / 2.4 + phase) % 1
      return faded(
        Math.sin(rise * Math.PI) * 0.9 * (1 - sip),
        line(d`M${x} ${192 - rise * 22}q-7 -8 0 -15q7 -7 0 -14`, paint.basic, 4.5),
      )
    }
    return [
      card(
        14,
        70,
        150,
        128,
        faded(
          cleared,
          written(18, 26, 58, grow(0.9), paint.accent),
          written(18, 50, 112, grow(1.6)),
          written(18, 70, 96, grow(2.8)),
          written(18, 90, 70, grow(3.4)),
        ),
      ),
      widget(22, 214, 134, loud),
      figure(288, {
        look: [-0.6 + 0.6 * sip, 0.1 + 0.2 * sip],
        tilt: -3 + 3 * sip,
        mouth: loud(0) * 0.8,
        eyes: sip > 0.6 ? 'closed' : 'open',
        blink: blink(time, 0.4, 2.35, 6.6),
        tail: swing(time, 3.6) * 0.5,
        left: { at: [-33, -40], bend: 21, turn: 40 },
        right: { at: [33, -74], bend: -30 },
      }),
      steam(300, 0),
      steam(314, 0.5),
      mug(306, 210),
    ].join('')
  },
}

const BARS = [42, 66, 58, 96, 132]

/** The wave of the voice grows into a chart. */
export const growth: Scene = {
  seconds: 5.4,
  draw(time) {
    const back = 1 - along(time, [4.5, 0], [5.1, 1])
    const proud = along(time, [2, 0], [2.4, 1], [4.1, 1], [4.6, 0])
    const grown = BARS.map((_, index) => along(time, [0.4 + index * 0.26, 0], [1.2 + index * 0.26, 1]) * back)
    return [
      ...BARS.map((height, index) => {
        const size = 26 + (height * 1.5 - 0) * grown[index]!
        return box(
          246 + index * 37,
          326 - size,
          26,
          size,
          13,
          index === 4 ? paint.pro : index % 2 ? paint.accent : paint.basic,
        )
      }),
      figure(124, {
        tailSide: -1,
        look: [0.3 + 0.6 * grown[2]!, 0.4 - 0.9 * grown[4]!],
        tilt: 4 - 6 * grown[4]!,
        mouth: 0.8 * proud,
        eyes: 'open',
        blink: blink(time, 0.3, 3.2, 4.9),
        tail: swing(time, 2.7) * 0.6,
        right: {
          at: [33 + proud * 78, -40 - proud * 76],
          bend: -21,
          turn: -40 + proud * 80,
          shape: proud > 0.4 ? 'thumb' : 'paw',
        },
      }),
    ].join('')
  },
}
