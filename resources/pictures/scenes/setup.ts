// The pictures of setting up: hello, permissions, microphone, languages, ready.

import { along, blinks, pop, voice } from '../movement'
import { bars, box, d, dot, group, line, moved, paint, scaled, shape, words } from '../paint'
import { card, caretGlyph, microphoneGlyph, toggle } from '../things'
import { figure, fromRest, type Scene } from './scene'

/** Waves, and says hello in the product's own way: as a wave. */
export const hello: Scene = {
  seconds: 9,
  opens: 0,
  draw(time) {
    const up = along(time, [0.4, 0], [0.85, 1], [2.6, 1], [3.05, 0])
    // A sine of about 0.57 seconds per swing, faded in and out. It has died down at 2.2, before
    // the arm sinks at 2.6, so the hand goes down from its middle position. Each swing shifts the
    // hand by up to 7 units and turns it between 0 and 34.
    const waving = along(time, [0.8, 0], [1, 1], [1.9, 1], [2.2, 0]) * Math.sin((time - 0.9) * 11)
    // Each bar of the bubble listens 0.05 seconds further back than the one before it, which makes
    // the voice run from left to right. In silence they keep half their height, so the middle one
    // shrinks from 40 to 20.
    const speaks = (ago: number) => voice(time - ago, 0.9, 2.1)
    const bubble = pop(time, 0.85) * along(time, [2.8, 1], [3.1, 0])
    return [
      figure(184, {
        tailSide: -1,
        look: [0.35 * up, -0.15 * up],
        tilt: -5 * up,
        mouth: 0.3 * up + speaks(0) * 0.7,
        blinks: blinks(time, 3.2, 4.9, 7.4),
        tail: up,
        right: fromRest(
          { at: [116 + waving * 7, -146], elbow: [6, 18], turn: 17 + waving * 17, shape: 'open' },
          up,
        ),
      }),
      scaled(
        [322, 118],
        bubble,
        box(316, 30, 112, 68, 26, paint.inkStrong),
        shape('M336 84C336 100 330 110 322 116C340 114 354 106 362 92Z', paint.inkStrong),
        bars(
          [372, 64],
          [12, 26, 40, 26, 12].map((height, index) => height * (0.5 + 0.6 * speaks(index * 0.05))),
          { step: 14, width: 7.5, colour: '#FFFFFF', accent: [2, paint.accent] },
        ),
      ),
    ].join('')
  },
}

/** Switches on what dictation needs, one after the other. */
export const permissions: Scene = {
  seconds: 6,
  opens: 3.2,
  stays: 2,
  draw(time) {
    // Multiplied into both switches, so they go off together before the loop closes.
    const off = along(time, [5.2, 1], [5.5, 0])
    // Each switch starts to move 0.03 seconds before or after the finger's deepest moment, at 1.08
    // and 2.03. Move these times and those in `press` together.
    const allowed = [along(time, [1.05, 0], [1.25, 1]) * off, along(time, [2, 0], [2.2, 1]) * off]
    const reach = along(time, [0.5, 0], [0.95, 1], [2.3, 1], [2.8, 0])
    // Takes the finger from the first switch to the second. Its 66 units are drawn at the figure's
    // scale of 0.9, which makes 59.4: close to the 60 between the rows at 30 and 90.
    const lower = along(time, [1.4, 0], [1.8, 1])
    // Two short peaks, 1 at the moment of the tap and 0 from 0.14 seconds away: at 1.15 the value
    // is 0.5. The leading 0 keeps the finger from being pulled back between them.
    const press = Math.max(0, 1 - Math.abs(time - 1.08) / 0.14, 1 - Math.abs(time - 2.03) / 0.14)
    // Rises while the hand sinks. Until then the eyes stay on the card, since `look` takes the
    // larger of `reach` and `1 - glad`.
    const glad = along(time, [2.3, 0], [2.8, 1], [4.8, 1], [5.2, 0])
    // The colours flip halfway, while the toggle gets the exact value and can slide.
    const row = (y: number, glyph: (x: number, y: number, colour: string) => string, on: number) =>
      [
        dot(38, y + 15, 20, on > 0.5 ? paint.accentSoft : paint.paper),
        glyph(38, y + 15, on > 0.5 ? paint.accentStrong : paint.inkFaint),
        toggle(104, y, on),
      ].join('')
    // `as const` keeps the coordinates as pairs; otherwise TypeScript would widen them to
    // `number[]` before they are spread into the hand.
    const finger = {
      at: [139 + press * 5, -208 + lower * 66 - press * 2],
      elbow: [0, 18 - lower * 30],
    } as const
    return [
      card(
        10,
        84,
        168,
        150,
        row(30, microphoneGlyph, allowed[0]!),
        box(20, 74, 128, 2, 1, paint.line),
        row(90, caretGlyph, allowed[1]!),
      ),
      figure(302, {
        look: [-0.7 * Math.max(reach, 1 - glad), 0.2 - 0.2 * glad],
        tilt: 4 * glad,
        eyes: glad > 0.5 ? 'happy' : 'open',
        mouth: glad * 0.8,
        blinks: blinks(time, 0.35, 1.6, 5.6),
        tail: glad,
        left: fromRest({ ...finger, turn: 66, shape: 'point' }, reach),
      }),
    ].join('')
  },
}

/** Speaks into a microphone, and is heard. It has no tick: people would take that for the answer to their own try. */
export const microphone: Scene = {
  seconds: 5.4,
  opens: 4.2,
  stays: 1.5,
  // `rounded` changes every 0.45 seconds. The 5.4 seconds hold exactly six rounds of 0.9, so this
  // rhythm also fits where the loop closes; another length would have to be a multiple of 0.9 too.
  draw(time) {
    // The mouth uses the present moment, the bars an earlier one: the first lags by 0.1 seconds
    // and the last by 0.58, as if the sound travelled from the monkey to the display.
    const loud = (ago: number) => Math.max(voice(time - ago, 0.7, 2), voice(time - ago, 2.3, 3.3))
    const near = along(time, [0.2, 0], [0.6, 1], [3.5, 1], [3.9, 0])
    // Starts 0.4 seconds after the last word and shows in nothing but the happy eyes.
    const heard = pop(time, 3.7) * along(time, [4.8, 1], [5.1, 0])
    return [
      figure(148, {
        tailSide: -1,
        look: [0.5 * near, 0.2 * near],
        tilt: 4 * near,
        mouth: loud(0),
        rounded: time % 0.9 < 0.45,
        eyes: heard > 0.5 ? 'happy' : 'open',
        blinks: blinks(time, 0.25, 2.15, 5.2),
        tail: near,
      }),
      line('M232 323H296M264 322V236', paint.inkStrong, 9),
      group(
        'rotate(-24 264 208)',
        box(241, 160, 46, 84, 23, paint.inkStrong),
        shape('M246 183A18 18 0 0 1 282 183V204H246Z', paint.basic),
        line('M255 176H273M253 186H275M253 196H275', paint.ink, 3),
        box(241, 206, 46, 7, 0, paint.accent),
      ),
      box(310, 130, 122, 116, 26, paint.inkStrong),
      bars(
        [371, 188],
        [34, 56, 78, 62, 84, 60, 40].map((height, index) => 8 + loud(0.1 + index * 0.08) * height),
        { step: 13.3, width: 8, colour: paint.accent, accent: [4, paint.pro] },
      ),
    ].join('')
  },
}

/**
 * Glyphs are drawn around the origin, because they are moved to `at`, the middle of a tile of 56
 * by 56.
 */
const LETTERS = [
  { at: [312, 112], colour: paint.pro, glyph: words(0, 10, 29, paint.ink, 'Ñ', ' text-anchor="middle"') },
  {
    at: [352, 46],
    colour: paint.accentSoft,
    glyph: line('M0-14V-10M-13-8H13M-7-8C-5 2 3 9 13 13M7-8C5 2-3 9-13 13', paint.ink, 4),
  },
  {
    at: [404, 106],
    colour: paint.basicSoft,
    glyph: line(
      'M-13-7C-9-12 0-11 0-5C0-1-4 0-7 0C-2 0 2 2 2 7C2 13-8 14-13 8M0 1H10M10-12V13M3-12H16',
      paint.ink,
      3.8,
    ),
  },
] as const

/**
 * Drawn around x = 0 and upwards from the ground, like what else lies in a lap. The scene narrows
 * it to 0.86 and lifts it by 12.
 */
const book = [
  shape('M0-24Q-34-40-74-32V-88Q-34-97 0-80Q34-97 74-88V-32Q34-40 0-24Z', paint.pro),
  shape('M0-32Q-33-47-66-40V-90Q-33-97 0-81Q33-97 66-90V-40Q33-47 0-32Z', '#FFFBF0'),
  line('M0-80V-33', paint.lineStrong, 2.5),
  line('M-48-74Q-32-76-16-70M-48-60Q-32-62-16-56M16-70Q32-76 48-74M16-56Q32-62 48-60', paint.basic, 4.5),
].join('')

/** Reads, and new letters come out of the book. */
export const languages: Scene = {
  seconds: 6,
  opens: 3.4,
  stays: 3,
  draw(time) {
    const up = along(time, [0.6, 0], [1, 1], [4.7, 1], [5.2, 0])
    return [
      ...LETTERS.map(({ at: [x, y], colour, glyph }, index) => {
        // The letters come at 1, 1.6 and 2.2 and leave 0.1 seconds apart, the last being gone at
        // 5. Tile and glyph are placed first and then scaled around the same middle, so they grow
        // as one.
        const size = pop(time, 1 + index * 0.6) * along(time, [4.5 + index * 0.1, 1], [4.8 + index * 0.1, 0])
        return scaled([x, y], size, box(x - 28, y - 28, 56, 56, 17, colour), moved(x, y, glyph))
      }),
      figure(172, {
        tailSide: -1,
        look: [0.8 * up, 0.5 - 0.9 * up],
        tilt: 4 - 7 * up,
        mouth: up * 0.6,
        eyes: time > 2.9 && time < 4.4 ? 'happy' : 'open',
        blinks: blinks(time, 0.4, 1.7, 5.5),
        tail: up,
        left: { at: [58, -62], elbow: [30, 6] },
        right: { at: [58, -62], elbow: [30, 6] },
        lap: group('translate(0 -12) scale(.86 1)', book),
      }),
    ].join('')
  },
}

/** Scattered, but alike each time it is drawn. */
const scatter = (index: number, salt: number) =>
  Math.abs((Math.sin(index * 12.9898 + salt * 78.233) * 43758.5453) % 1)

/**
 * A different salt for each property keeps distance, height and turn from rising and falling
 * together. Sides alternate with each piece but colours with every second one, so each colour
 * flies to both sides: pieces 4 and 5 are both blush, one left and one right.
 */
const CONFETTI = Array.from({ length: 26 }, (_, index) => ({
  side: index % 2 ? 1 : -1,
  across: 20 + scatter(index, 1) * 115,
  high: 230 + scatter(index, 2) * 260,
  colour: [paint.pro, paint.accent, paint.blush, paint.basic][(index >> 1) % 4]!,
  turn: scatter(index, 3) * 360,
}))

/** Everything is ready: a small feast that calms down. */
export const ready: Scene = {
  seconds: 5.4,
  opens: 3,
  stays: 1.5,
  draw(time) {
    const up = along(time, [0.3, 0], [0.65, 1], [3.7, 1], [4.2, 0])
    // Two jumps of 0.48 seconds, from 0.6 and from 1.1, each a parabola that reaches 1 halfway.
    // They don't overlap, so at most one sets the height. The same value stretches the body:
    // during the feast from 0.975 on the ground to 1.025 at the top.
    const hop = [0.6, 1.1].reduce((height, from) => {
      const t = (time - from) / 0.48
      return t > 0 && t < 1 ? 4 * t * (1 - t) : height
    }, 0)
    // Runs from 0 to 1 between 0.62 and 2.12, right after the first jump begins. Outside that
    // range no piece is drawn.
    const flight = (time - 0.62) / 1.5
    return [
      ...CONFETTI.map(({ side, across, high, colour, turn }) => {
        if (flight <= 0 || flight >= 1) return ''
        const x = 220 + side * (70 + across * flight)
        // Thrown up and pulled back by the square of the flight. With `high` at 420 a piece starts
        // at 170, peaks at 65 halfway and is back at 170 at the end.
        const y = 170 - high * flight + 420 * flight ** 2
        // Shrinks during the last third of the flight, so that no piece vanishes at full size.
        return scaled(
          [x, y],
          Math.min(1, (1 - flight) * 3),
          group(d`rotate(${turn + flight * 300} ${x} ${y})`, box(x - 8, y - 4.5, 16, 9, 2.5, colour)),
        )
      }),
      moved(
        0,
        -hop * 17,
        figure(220, {
          stretch: 1 + (hop - along(time, [0.45, 0], [0.6, 1], [1.5, 1], [1.75, 0]) * 0.5) * 0.05,
          eyes: up > 0.5 ? 'happy' : 'open',
          mouth: up,
          blinks: blinks(time, 0.25, 4.8),
          tail: up,
          left: fromRest({ at: [138, -174], elbow: [8, 20], turn: 22, shape: 'open' }, up),
          right: fromRest({ at: [138, -174], elbow: [8, 20], turn: 22, shape: 'open' }, up),
        }),
      ),
    ].join('')
  },
}
