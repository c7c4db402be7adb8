import { along, blink, pop, swing, voice } from '../movement'
import { box, dot, faded, line, moved, paint, scaled, shape } from '../paint'
import { badge, card, star, tick, widget, written } from '../things'
import { figure, type Scene } from './scene'

const speaker = (time: number, loud: number, glad: number, from: number, to: number) => {
  const talks = along(time, [from - 0.3, 0], [from + 0.2, 1], [to, 1], [to + 0.5, 0])
  const gesture = Math.sin((time - from) * 5) * 9 * talks
  return figure(138, {
    tailSide: -1,
    look: [0.4 + 0.3 * glad, -0.1],
    tilt: gesture * 0.25,
    mouth: loud,
    eyes: glad > 0.5 ? 'happy' : 'open',
    blink: blink(time, 0.25, 2.4),
    tail: swing(time, 2.7) * 0.5,
    right: {
      at: [33 + talks * (62 + gesture), -40 - talks * (44 + gesture)],
      bend: -21,
      turn: -40 + talks * (90 + gesture),
      shape: talks > 0.4 ? 'open' : 'paw',
    },
  })
}

/** What is said becomes a mail with a greeting, and flies off. */
export const email: Scene = {
  seconds: 5.4,
  draw(time) {
    const loud = (ago: number) => voice(time - ago, 0.5, 2.3)
    const sent = along(time, [3.9, 0], [4.6, 1])
    const next = along(time, [4.7, 0], [5.1, 1])
    const glad = along(time, [2.6, 0], [2.9, 1], [4.6, 1], [5, 0])
    const grow = (index: number, from = 0.9) =>
      along(time, [from + index * 0.42, 0], [from + 0.42 + index * 0.42, 1])
    const sheet = (text: boolean) =>
      card(
        262,
        40,
        168,
        152,
        shape('M2.500 18Q2.500 2.500 18 2.500H150Q165.500 2.500 165.500 18V36H2.500Z', paint.basicSoft),
        line('M18 14H38V27H18ZM18 14L28 22L38 14', paint.ink, 2.8),
        box(50, 16, 62, 7, 3.5, paint.basic),
        text
          ? [
              written(20, 54, 54, grow(0), paint.accent),
              written(20, 76, 126, grow(1)),
              written(20, 94, 108, grow(2)),
              written(20, 120, 44, grow(3), paint.accent),
            ].join('')
          : '',
      )
    return [
      next > 0 ? faded(next, sheet(false)) : '',
      sent < 1
        ? faded(1 - sent ** 2, moved(sent * 30, -sent * 60, scaled([346, 116], 1 - sent * 0.5, sheet(true))))
        : '',
      badge(
        414,
        186,
        18,
        paint.success,
        pop(time, 2.9) * (1 - along(time, [3.8, 0], [4, 1])),
        tick(414, 186, 18),
      ),
      widget(274, 214, 144, loud),
      speaker(time, loud(0), glad, 0.5, 2.3),
    ].join('')
  },
}

/** Said the way one talks, it stands there the way one writes to colleagues. */
export const chat: Scene = {
  seconds: 5.4,
  draw(time) {
    const loud = (ago: number) => voice(time - ago, 0.5, 2.3)
    const gone = 1 - along(time, [4.6, 0], [5, 1])
    const glad = along(time, [2.9, 0], [3.2, 1], [4.5, 1], [4.9, 0])
    const grow = (index: number) => along(time, [1 + index * 0.6, 0], [1.6 + index * 0.6, 1])
    const bubble = pop(time, 0.8) * gone
    return [
      dot(282, 62, 15, paint.pro),
      dot(282, 57, 5.5, paint.ink),
      shape('M272 71Q282 60 292 71Q282 78 272 71Z', paint.ink),
      box(304, 38, 92, 48, 16, paint.basicSoft),
      box(318, 52, 62, 7, 3.5, paint.basic),
      box(318, 66, 40, 7, 3.5, paint.basic),
      scaled(
        [428, 190],
        bubble,
        shape('M280 102H412Q430 102 430 120V190H280Q262 190 262 172V120Q262 102 280 102Z', paint.accent),
        ...[124, 132, 70].map((width, index) =>
          written(280, 122 + index * 20, width, grow(index), '#FFFFFF'),
        ),
      ),
      scaled(
        [282, 190],
        pop(time, 3.1) * gone,
        box(266, 178, 46, 28, 14, '#FFFFFF', ` stroke="${paint.lineStrong}" stroke-width="2.500"`),
        shape(
          'M289 200C277 192 279 184 284.500 184Q288 184 289 187.500Q290 184 293.500 184C299 184 301 192 289 200Z',
          paint.danger,
        ),
      ),
      widget(274, 222, 144, loud),
      speaker(time, loud(0), glad, 0.5, 2.3),
    ].join('')
  },
}

/** Marks a text, says what should change, and it does. */
export const change: Scene = {
  seconds: 6,
  draw(time) {
    const marked = along(time, [0.3, 0], [0.9, 1], [2.9, 1], [3.1, 0])
    const loud = (ago: number) => voice(time - ago, 1.3, 2.7)
    const listed = along(time, [2.9, 0], [3.4, 1], [5.4, 1], [5.8, 0])
    const glad = along(time, [3.2, 0], [3.5, 1], [5.1, 1], [5.5, 0])
    const flash = along(time, [2.7, 0], [3.05, 1], [3.3, 1], [3.8, 0])
    const before = [128, 118, 128, 84]
    return [
      card(
        262,
        40,
        168,
        152,
        marked > 0.02
          ? faded(
              1,
              ...before.map((width, index) =>
                box(14, 27 + index * 27, (width + 12) * Math.min(1, marked), 22, 5, paint.accentSoft),
              ),
            )
          : '',
        ...before.map((width, index) => {
          const [x, shown] = [20 + listed * 20, width - listed * [24, 40, 16, 20][index]!]
          return [
            scaled([26, 38 + index * 27], listed, dot(26, 38 + index * 27, 5, paint.accent)),
            box(x, 34 + index * 27, shown, 8, 4, paint.basic),
          ].join('')
        }),
      ),
      scaled([414, 48], flash, star(414, 48, 22)),
      scaled([384, 24], flash, star(386, 26, 11, paint.accent)),
      widget(274, 214, 144, loud),
      speaker(time, loud(0), glad, 1.3, 2.7),
    ].join('')
  },
}
