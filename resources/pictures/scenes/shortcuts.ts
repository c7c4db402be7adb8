import { along, blink, swing, voice } from '../movement'
import { faded, line, paint } from '../paint'
import { card, keycap, widget, written } from '../things'
import { figure, type Scene } from './scene'

const LINES = [112, 128, 76]

/** Words that are written while somebody speaks, and make room for the next. */
const page = (time: number, from: number, to: number, cleared: number) => {
  const line = (to - from) / LINES.length
  return card(
    262,
    28,
    168,
    112,
    faded(
      1 - along(time, [cleared, 0], [cleared + 0.3, 1]),
      ...LINES.map((width, index) =>
        written(
          20,
          26 + index * 24,
          width,
          along(time, [from + index * line, 0], [from + (index + 1) * line, 1]),
          paint.basic,
        ),
      ),
    ),
  )
}

/** Holds the key, speaks, and lets go. */
export const hold: Scene = {
  seconds: 5.4,
  draw(time) {
    const reach = along(time, [0.2, 0], [0.7, 1], [3.9, 1], [4.4, 0])
    const pressed = along(time, [0.72, 0], [0.86, 1], [3.6, 1], [3.74, 0])
    const loud = (ago: number) => voice(time - ago, 1, 3.5)
    const done = along(time, [3.7, 0], [3.9, 1], [4.6, 1], [4.9, 0])
    return [
      page(time, 1.2, 3.6, 4.9),
      widget(274, 158, 144, loud),
      keycap(262, 262, 96, 'Fn', pressed),
      figure(138, {
        tailSide: -1,
        look: [0.7 * reach, 0.3 - 0.3 * pressed],
        tilt: 3 * reach,
        mouth: loud(0),
        eyes: done > 0.5 ? 'happy' : 'open',
        blink: blink(time, 0.3, 2.4, 5.1),
        tail: swing(time, 2.7) * 0.5,
        right: {
          at: [33 + reach * 136, -40 - reach * (48 - pressed * 10)],
          bend: -21 - reach * 6,
          turn: -40 + reach * 150,
          shape: 'paw',
        },
      }),
    ].join('')
  },
}

/** Taps the key twice, leans back and goes on speaking. */
export const handsFree: Scene = {
  seconds: 6,
  draw(time) {
    const reach = along(time, [0.1, 0], [0.55, 1], [1.25, 1], [1.7, 0])
    const pressed = Math.max(
      along(time, [0.6, 0], [0.68, 1], [0.76, 1], [0.84, 0]),
      along(time, [0.96, 0], [1.04, 1], [1.12, 1], [1.2, 0]),
    )
    const back = along(time, [1.5, 0], [2.1, 1], [5, 1], [5.6, 0])
    const loud = (ago: number) => voice(time - ago, 1.9, 4.6)
    const rings = [0.68, 1.04].map((from) => {
      const out = (time - from) / 0.45
      return out <= 0 || out >= 1
        ? ''
        : faded(
            1 - out,
            line(
              `M${268 - out * 14} ${262 - out * 8}L${258 - out * 18} ${252 - out * 12}M310 ${250 - out * 10}V${238 - out * 14}M${352 + out * 14} ${262 - out * 8}L${362 + out * 18} ${252 - out * 12}`,
              paint.accent,
              5,
            ),
          )
    })
    return [
      page(time, 2.1, 4.7, 5.4),
      widget(274, 158, 144, loud),
      keycap(262, 262, 96, 'Fn', pressed),
      ...rings,
      figure(138, {
        tailSide: -1,
        look: [0.7 * reach + 0.35 * back, 0.3 * reach - 0.2 * back],
        tilt: 3 * reach - 5 * back,
        mouth: loud(0),
        eyes: back > 0.5 && loud(0) < 0.05 ? 'happy' : 'open',
        blink: blink(time, 0.3, 3.2),
        tail: swing(time, 2) * (0.3 + back * 0.6),
        left: { at: [-33 - back * 55, -40 - back * 138], bend: 21 + back * 14, turn: 40 + back * 20 },
        right: {
          at: [33 + reach * 136 + back * 55, -40 - reach * (48 - pressed * 10) - back * 138],
          bend: -21 - reach * 6 - back * 14,
          turn: -40 + reach * 150 - back * 20,
        },
      }),
    ].join('')
  },
}
