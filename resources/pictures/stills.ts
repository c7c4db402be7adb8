// The pictures that don't move, by their file below resources/icons/.

import { monkey } from './monkey/monkey'
import { box, dot, line, moved, paint, shape } from './paint'
import { star } from './things'

interface Still {
  /**
   * Width and height span the canvas in the units that the drawing's own coordinates use.
   */
  width: number
  height: number
  /**
   * Markup joined from pieces; what comes later is painted over what comes before.
   */
  drawing: string
}

/**
 * Stands on y = 0 with its middle at x = 0, the same origin as the monkey, so the two fit together
 * without being moved. The bars are centred too: the middle one starts at -3, half its width of 6,
 * and its neighbours follow 11 units apart. In the sleepy picture it comes after the monkey and
 * therefore covers part of it.
 */
const laptop = [
  shape('M-64-92Q-64-104-52-104H52Q64-104 64-92L70-12H-70Z', paint.basicSoft),
  shape('M-64-92Q-64-104-52-104H52Q64-104 64-92L64.600-84H-64.600Z', '#E6F0F7'),
  box(-82, -16, 164, 14, 7, paint.basic),
  ...[10, 22, 34, 22, 10].map((height, index) =>
    box(-3 + (index - 2) * 11, -54 - height / 2, 6, height, 3, index === 2 ? paint.accentStrong : paint.ink),
  ),
].join('')

/**
 * The order matters: the ribbon lies on the box, the lid covers the top 12 units of both and juts
 * out 8 on each side, then come the lid's own piece of ribbon, the bow and its knot. It is passed
 * as `lap`, so the monkey's own drawing decides what lies in front of it, unlike the laptop.
 */
const present = [
  box(-50, -92, 100, 88, 12, paint.pro),
  box(-9, -92, 18, 88, 0, paint.danger),
  box(-58, -106, 116, 26, 9, '#F7E08D'),
  box(-9, -106, 18, 26, 0, paint.danger),
  shape(
    'M0-106C-14-134-44-130-38-114C-34-104-12-104 0-106C12-104 34-104 38-114C44-130 14-134 0-106Z',
    paint.danger,
  ),
  dot(0, -108, 8, '#A83F52'),
].join('')

/**
 * Puts the origin at 136, 312: a little left of the middle of the canvas and 4 units above its
 * lower edge. Drawings therefore use negative y for everything above the ground.
 */
const portrait = (drawing: string): Still => ({ width: 280, height: 316, drawing: moved(136, 312, drawing) })

/** Line drawings for labels, on a canvas of 16 by 16. */
const chip = (path: string, ...more: string[]): Still => ({
  width: 16,
  height: 16,
  drawing: line(path, paint.inkSoft, 1.4) + more.join(''),
})

/** Drawings for round badges, on a canvas of 24 by 24. */
const tile = (...drawing: string[]): Still => ({ width: 24, height: 24, drawing: drawing.join('') })

/**
 * Five bars centred on x and y, with all measures multiplied by `size`. Half a bar's width, 1.2,
 * is taken off so that the middle bar sits exactly on x, and the same 1.2 rounds its ends fully.
 * Around 12, 12 at size 1 the bars reach from 2 to 22 across and from 3 to 21 down, which fills a
 * tile of 24 with a small margin.
 */
const wave = (x: number, y: number, size: number, colour: string, middle: string) =>
  [5, 11, 18, 11, 5]
    .map((height, index) =>
      box(
        x + ((index - 2) * 4.4 - 1.2) * size,
        y - (height * size) / 2,
        2.4 * size,
        height * size,
        1.2 * size,
        index === 2 ? middle : colour,
      ),
    )
    .join('')

/**
 * Discs of 28 stand 21 apart, so each covers 7 units of the one before. The white disc below
 * leaves a rim of 2 that keeps neighbours apart. Five of them need 4 * 21 + 28 = 112 units, the
 * width of the strip, so a sixth would call for a wider canvas. `mark` is drawn as if for the
 * first disc, around 14, 14, and moves along with its own.
 */
const application = (index: number, colour: string, mark: string) =>
  moved(index * 21, 0, dot(14, 14, 14, '#FFFFFF'), dot(14, 14, 12, colour), mark)

/**
 * Full circles, as in the globe and the casual chip, end at 7.990 instead of 8: SVG leaves out an
 * arc whose start and end are the same point, so closing it exactly would make the circle
 * disappear. Chips take their main outline as the first argument and lay accents over it, which is
 * why a second colour needs a `line` or `dot` of its own. A slash in a key stands for a folder, so
 * renaming a key moves the picture.
 */
export const stills: Record<string, Still> = {
  'all-set-monkey.svg': portrait(
    [
      monkey({
        eyes: 'happy',
        mouth: 0.9,
        tilt: -4,
        left: { at: [134, -172], elbow: [10, 16], turn: 22, shape: 'open' },
        right: { at: [106, -120], elbow: [10, 32], turn: 8, shape: 'thumb' },
      }),
    ].join(''),
  ),
  'sleepy-monkey.svg': portrait(
    [
      monkey({
        eyes: 'closed',
        tilt: 7,
        look: [0.1, 0.5],
        left: { at: [62, -44], elbow: [28, 4] },
        right: { at: [62, -44], elbow: [28, 4] },
      }),
      laptop,
      line('M84-286H98L84-270H98', paint.basic, 5),
      line('M108-306H118L108-295H118', paint.basic, 4),
    ].join(''),
  ),
  'gift-monkey.svg': portrait(
    monkey({
      mouth: 0.7,
      tilt: -4,
      left: { at: [50, -56], elbow: [36, 4] },
      right: { at: [50, -56], elbow: [36, 4] },
      lap: present,
    }),
  ),
  'everyday-widget-icon-shadowless.svg': {
    width: 40,
    height: 40,
    drawing: dot(20, 20, 20, paint.inkStrong) + wave(20, 20, 0.95, '#FFFFFF', paint.basic),
  },
  'bubble-widget-everyday-mode.svg': {
    width: 40,
    height: 40,
    drawing: box(7, 1, 26, 38, 12, paint.inkStrong) + star(20, 20, 8, paint.basic),
  },
  'figma-dashboard/hero-dictation.svg': tile(wave(12, 12, 1, paint.ink, paint.accentStrong)),
  'figma-dashboard/hero-polish.svg': tile(
    star(10, 13.5, 7.5, paint.accentStrong),
    star(18.6, 5.4, 3.4, paint.ink),
  ),
  'figma-dashboard/hero-voice.svg': tile(
    box(2.5, 4, 13, 6.5, 2, paint.accentSoft),
    line('M5 7.25H13M5 13H10M5 18.500H9', paint.ink, 1.9),
    [6, 11, 6]
      .map((height, index) =>
        box(
          13.4 + index * 3.4,
          16.2 - height / 2,
          2,
          height,
          1,
          index === 1 ? paint.accentStrong : paint.ink,
        ),
      )
      .join(''),
  ),
  'figma-dashboard/chip-globe.svg': chip(
    'M8 2A6 6 0 1 1 7.990 2M2.300 8H13.700M8 2C4.800 5.500 4.800 10.500 8 14C11.200 10.500 11.200 5.500 8 2',
  ),
  'figma-dashboard/chip-grammar.svg': chip(
    'M2 10.500L4.800 3.500L7.600 10.500M3 8.200H6.600',
    line('M8.500 11L10.500 13L14 8.500', paint.accentStrong, 1.6),
  ),
  'figma-dashboard/chip-filler.svg': chip(
    'M2 5H14M2 11H5M11 11H14',
    line('M6.500 9.500L9.500 12.500M9.500 9.500L6.500 12.500', paint.accentStrong, 1.5),
  ),
  'figma-dashboard/chip-professional.svg': chip(
    'M3.500 5.500H12.500Q14 5.500 14 7V11.500Q14 13 12.500 13H3.500Q2 13 2 11.500V7Q2 5.500 3.500 5.500ZM5.800 5.300V4Q5.800 3 6.800 3H9.200Q10.200 3 10.200 4V5.300M2.200 8.800H13.800',
  ),
  'figma-dashboard/chip-casual.svg': chip(
    'M8 2A6 6 0 1 1 7.990 2M5.500 9.300Q8 12 10.500 9.300M6 6.200V6.700M10 6.200V6.700',
  ),
  'figma-dashboard/chip-email.svg': chip(
    'M3.500 3.500H12.500Q14 3.500 14 5V11Q14 12.500 12.500 12.500H3.500Q2 12.500 2 11V5Q2 3.500 3.500 3.500ZM2.500 4.600L8 8.800L13.500 4.600',
  ),
  'figma-dashboard/chip-concise.svg': chip(
    'M2 4H14M2 8H8',
    line('M14 8H10.500M12 6.300L10.300 8L12 9.700', paint.accentStrong, 1.5),
    line('M2 12H6', paint.inkSoft, 1.4),
  ),
  'figma-dashboard/chip-bullets.svg': chip(
    'M6.500 4H14M6.500 8H14M6.500 12H14',
    dot(3, 4, 1.2, paint.accentStrong),
    dot(3, 8, 1.2, paint.accentStrong),
    dot(3, 12, 1.2, paint.accentStrong),
  ),
  'figma-dashboard/chip-post.svg': chip(
    'M2.500 6.500V9.500H5L11.500 12.500V3.500L5 6.500ZM5 9.700L5.800 13H7.500L7 10.400',
    line('M13.600 6.600V9.400', paint.accentStrong, 1.5),
  ),
  'figma-styles/hero-app-strip.svg': {
    width: 112,
    height: 28,
    drawing: [
      application(0, paint.basicSoft, line('M8 10H20V18.500H8ZM8 10L14 14.800L20 10', paint.ink, 1.5)),
      application(
        1,
        paint.accentSoft,
        shape(
          'M9 8.500H19Q21 8.500 21 10.500V15.500Q21 17.500 19 17.500H13.500L10 20.500V17.500H9Q7 17.500 7 15.500V10.500Q7 8.500 9 8.500Z',
          paint.accentStrong,
        ),
      ),
      application(
        2,
        paint.proSoft,
        line('M10 8H18V20H10ZM12.300 11.500H15.700M12.300 14.500H15.700', paint.ink, 1.5),
      ),
      application(
        3,
        paint.ink,
        line('M11 10.500L7.800 14L11 17.500M17 10.500L20.200 14L17 17.500', '#FFFFFF', 1.7),
      ),
      application(4, paint.dangerSoft, line('M10 14.500L13 17.300L18.500 10.800', paint.danger, 2)),
    ].join(''),
  },
}
