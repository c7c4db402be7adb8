import { along, blink, pop, swing, voice } from '../movement'
import { box, d, dot, group, line, moved, paint, scaled, words } from '../paint'
import { badge, card, caretGlyph, microphoneGlyph, tick, toggle } from '../things'
import { figure, type Scene } from './scene'

/** Waves and says hello in the product's own way: as a wave. */
export const hello: Scene = {
  seconds: 4.8,
  draw(time) {
    const raised = along(time, [0.3, 0], [0.9, 1], [3, 1], [3.6, 0])
    const wave =
      raised * Math.sin(Math.max(0, time - 0.8) * 11) * along(time, [0.8, 0], [1, 1], [2.5, 1], [2.9, 0])
    const speaks = voice(time, 0.9, 2.3)
    const bubble = pop(time, 0.8) * along(time, [3.2, 1], [3.5, 0])
    return [
      figure(190, {
        tailSide: -1,
        look: [0.35 * raised, -0.15 * raised],
        tilt: -5 * raised + wave * 1.2,
        mouth: 0.25 * raised + speaks * 0.75,
        blink: blink(time, 0.35, 3.3, 4.3),
        tail: swing(time, 2.4) * 0.6,
        right: {
          at: [33 + raised * (80 + wave * 7), -40 - raised * 106],
          bend: -21 - raised * 4,
          turn: -40 + raised * (56 + wave * 16),
          shape: raised > 0.35 ? 'open' : 'paw',
        },
      }),
      scaled(
        [318, 112],
        bubble,
        box(318, 34, 104, 62, 24, paint.inkStrong),
        `<path d="M334 84L320 110L360 94Z" fill="${paint.inkStrong}" stroke="${paint.inkStrong}" stroke-width="6" stroke-linejoin="round"/>`,
        ...[10, 22, 34, 22, 10].map((height, index) => {
          const size = height * (0.55 + 0.6 * voice(time - index * 0.05, 0.9, 2.5))
          return box(340 + index * 13, 65 - size / 2, 7, size, 3.5, index === 2 ? paint.accent : '#FFFFFF')
        }),
      ),
    ].join('')
  },
}

/** Switches on what dictation needs, one after the other. */
export const permissions: Scene = {
  seconds: 5.4,
  draw(time) {
    const off = along(time, [4.7, 1], [5.1, 0])
    const [first, second] = [along(time, [1, 0], [1.25, 1]) * off, along(time, [2.1, 0], [2.35, 1]) * off]
    const reach = along(time, [0.4, 0], [0.85, 1], [2.5, 1], [3, 0])
    const lower = along(time, [1.35, 0], [1.85, 1])
    const press = Math.max(0, 1 - Math.abs(time - 1.02) / 0.16, 1 - Math.abs(time - 2.12) / 0.16)
    const glad = along(time, [2.6, 0], [2.9, 1], [4.3, 1], [4.7, 0])
    const row = (y: number, glyph: string, on: number) =>
      [dot(30, y + 13, 17, on > 0.5 ? paint.accentSoft : paint.paper), glyph, toggle(96, y, on)].join('')
    return [
      card(
        270,
        92,
        158,
        136,
        row(26, microphoneGlyph(30, 39, on(first)), first),
        row(80, caretGlyph(30, 93, on(second)), second),
      ),
      figure(138, {
        tailSide: -1,
        look: [
          0.8 * Math.max(reach, along(time, [0.1, 0], [0.5, 1], [2.6, 1], [3, 0])),
          0.2 + 0.3 * lower * reach,
        ],
        tilt: 4 * reach - 4 * glad,
        eyes: glad > 0.5 ? 'happy' : 'open',
        mouth: glad * 0.8,
        blink: blink(time, 0.3, 5.1),
        tail: swing(time, 2.7) * 0.6,
        right: {
          at: [33 + reach * (200 - press * 5), -40 - reach * (157 - lower * 60 - press * 4)],
          bend: -21 + reach * 4,
          turn: -40 + reach * 96,
          shape: reach > 0.4 ? 'point' : 'paw',
        },
      }),
    ].join('')
  },
}
const on = (state: number) => (state > 0.5 ? paint.accentStrong : paint.inkFaint)

/** Speaks into a microphone, and is heard. */
export const microphone: Scene = {
  seconds: 4.8,
  draw(time) {
    const loud = (ago: number) => Math.max(voice(time - ago, 0.5, 1.9), voice(time - ago, 2.2, 3.4))
    const near = along(time, [0.1, 0], [0.6, 1], [3.5, 1], [4.2, 0])
    const heard = pop(time, 3.6) * along(time, [4.4, 1], [4.65, 0])
    return [
      figure(150, {
        tailSide: -1,
        look: [0.5 * near, 0.25 * near],
        tilt: 5 * near,
        mouth: loud(0),
        rounded: time % 0.9 < 0.45,
        eyes: heard > 0.5 ? 'happy' : 'open',
        blink: blink(time, 0.2, 2.05),
        tail: swing(time, 2.4) * 0.5,
      }),
      // A microphone on its stand.
      line('M236 322H292M264 322V236', paint.inkStrong, 9),
      group(
        'rotate(-24 264 208)',
        box(243, 168, 42, 74, 21, paint.inkStrong),
        box(243, 168, 42, 42, 21, paint.basic),
        line('M250 182H278M248 193H280', paint.inkSoft, 3),
        box(243, 207, 42, 7, 0, paint.accent),
      ),
      ...Array.from({ length: 9 }, (_, index) => {
        const height = 9 + loud(0.12 + index * 0.08) * [44, 66, 82, 70, 88, 64, 50, 34, 20][index]!
        return box(
          308 + index * 13.5,
          190 - height / 2,
          7.5,
          height,
          3.75,
          index % 4 === 2 ? paint.pro : paint.accent,
        )
      }),
      badge(364, 104, 19, paint.success, heard, tick(364, 104, 19)),
    ].join('')
  },
}

const LETTERS = [
  { text: 'Ñ', at: [296, 96], colour: paint.proSoft, ink: paint.ink },
  { text: 'Ж', at: [352, 62], colour: paint.accentSoft, ink: paint.ink },
  { text: 'Aa', at: [398, 118], colour: paint.basicSoft, ink: paint.ink },
] as const

/** Reads, and new words come out of the book. */
export const languages: Scene = {
  seconds: 5.4,
  draw(time) {
    const gone = along(time, [4.5, 1], [4.9, 0])
    const follow = along(time, [0.7, 0], [1.1, 1], [3.6, 1], [4.1, 0])
    return [
      ...LETTERS.map(({ text, at: [x, y], colour, ink }, index) => {
        const size = pop(time, 0.9 + index * 0.7) * gone
        const float = swing(time, 2.7, index / 3) * 4
        return moved(
          0,
          float + (1 - Math.min(1, size)) * 34,
          scaled(
            [x, y],
            size,
            box(x - 25, y - 25, 50, 50, 15, colour),
            words(x, y + 9.5, 27, ink, text, ' text-anchor="middle"'),
          ),
        )
      }),
      figure(190, {
        tailSide: -1,
        look: [0.9 * follow, 0.75 - 1.2 * follow],
        tilt: 5 - 7 * follow,
        mouth: follow * 0.5,
        blink: blink(time, 0.4, 2.2, 4.3),
        tail: swing(time, 2.7) * 0.6,
        left: { at: [-52, -52], bend: 15, turn: 30 },
        right: { at: [52, -52], bend: -15, turn: -30 },
        lap: book,
      }),
    ].join('')
  },
}
const book = [
  `<path d="M0-28Q-30-44-68-36V-86Q-30-94 0-78Q30-94 68-86V-36Q30-44 0-28Z" fill="${paint.inkStrong}" stroke="${paint.inkStrong}" stroke-width="8" stroke-linejoin="round"/>`,
  `<path d="M0-34Q-30-48-64-41V-84Q-30-92 0-76Q30-92 64-84V-41Q30-48 0-34Z" fill="${paint.pro}"/>`,
  ...[10, 22, 34, 22, 10].map((height, index) =>
    box(-2.5 + (index - 2) * 10, -58 - height / 2, 5, height, 2.5, paint.inkStrong),
  ),
].join('')

const CONFETTI = Array.from({ length: 18 }, (_, index) => ({
  x: 24 + ((index * 149) % 392),
  delay: ((index * 7) % 18) / 18,
  colour: [paint.pro, paint.accent, paint.blush, paint.basic][index % 4]!,
  turn: index * 47,
}))

/** Everything is ready: a small feast that calms down. */
export const ready: Scene = {
  seconds: 4.8,
  draw(time) {
    const up = along(time, [0.3, 0], [0.8, 1], [2.6, 1], [3.2, 0])
    const hop =
      up * Math.abs(Math.sin((time - 0.7) * 5.2)) * along(time, [0.7, 0], [0.9, 1], [2.2, 1], [2.5, 0])
    const cheer = Math.sin(time * 10) * 5 * up
    return [
      ...CONFETTI.map(({ x, delay, colour, turn }) => {
        const fall = (time - 0.6 - delay * 0.9) / 2.2
        if (fall <= 0 || fall >= 1) return ''
        const [px, py] = [x + Math.sin(fall * 8 + turn) * 9, -14 + fall * 300]
        return scaled(
          [px, py],
          Math.min(1, (1 - fall) * 4),
          group(d`rotate(${turn + fall * 260} ${px} ${py})`, box(px - 6, py - 3.5, 12, 7, 2, colour)),
        )
      }),
      moved(
        0,
        -hop * 15,
        figure(220, {
          stretch: 1 + hop * 0.025 - (up - hop) * 0.01,
          eyes: up > 0.5 ? 'happy' : 'open',
          mouth: up,
          tilt: cheer * 0.5,
          blink: blink(time, 0.25, 3.7),
          tail: swing(time, 1.2) * up,
          left: {
            at: [-33 - up * 76, -40 - up * 150 - cheer],
            bend: 21,
            turn: 40 - up * 54,
            shape: up > 0.4 ? 'open' : 'paw',
          },
          right: {
            at: [33 + up * 76, -40 - up * 150 + cheer],
            bend: -21,
            turn: -40 + up * 54,
            shape: up > 0.4 ? 'open' : 'paw',
          },
        }),
      ),
    ].join('')
  },
}
