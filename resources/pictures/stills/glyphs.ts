import { bars, box, dot, line, moved, type Point, paint, shape } from '../paint'
import { star } from '../things'
import type { Still } from './still'

/** Line drawings for labels, on a canvas of 16 by 16. */
const chip = (path: string, ...more: string[]): Still => ({
  width: 16,
  height: 16,
  drawing: line(path, paint.inkSoft, 1.4) + more.join(''),
})

/** Drawings for round badges, on a canvas of 24 by 24. */
const tile = (...drawing: string[]): Still => ({ width: 24, height: 24, drawing: drawing.join('') })

const wave = (centre: Point, size: number, colour: string, middle: string) =>
  bars(
    centre,
    [5, 11, 18, 11, 5].map((height) => height * size),
    { step: 4.4 * size, width: 2.4 * size, colour, accent: [2, middle] },
  )

const application = (index: number, colour: string, mark: string) =>
  moved(index * 21, 0, dot(14, 14, 14, '#FFFFFF'), dot(14, 14, 12, colour), mark)

/** Small marks, by their file below resources/icons/. */
export const glyphs: Record<string, Still> = {
  'everyday-widget-icon-shadowless.svg': {
    width: 40,
    height: 40,
    drawing: dot(20, 20, 20, paint.inkStrong) + wave([20, 20], 0.95, '#FFFFFF', paint.basic),
  },
  'bubble-widget-everyday-mode.svg': {
    width: 40,
    height: 40,
    drawing: box(7, 1, 26, 38, 12, paint.inkStrong) + star(20, 20, 8, paint.basic),
  },
  'figma-dashboard/hero-dictation.svg': tile(wave([12, 12], 1, paint.ink, paint.accentStrong)),
  'figma-dashboard/hero-polish.svg': tile(
    star(10, 13.5, 7.5, paint.accentStrong),
    star(18.6, 5.4, 3.4, paint.ink),
  ),
  'figma-dashboard/hero-voice.svg': tile(
    line('M3.5 4Q6.5 4 6.5 7V17Q6.5 20 3.5 20M9.5 4Q6.5 4 6.5 7M6.5 17Q6.5 20 9.5 20', paint.ink, 2),
    bars([18, 12], [7, 14, 7], { step: 4.2, width: 2.4, colour: paint.accentStrong }),
  ),
  'figma-dashboard/chip-globe.svg': chip(
    'M8 2A6 6 0 1 1 7.99 2M2.3 8H13.7M8 2C4.8 5.5 4.8 10.5 8 14C11.2 10.5 11.2 5.5 8 2',
  ),
  'figma-dashboard/chip-grammar.svg': chip(
    'M2 10.5L4.8 3.5L7.6 10.5M3 8.2H6.6',
    line('M8.5 11L10.5 13L14 8.5', paint.accentStrong, 1.6),
  ),
  'figma-dashboard/chip-filler.svg': chip(
    'M2 5H14M2 11H5M11 11H14',
    line('M6.5 9.5L9.5 12.5M9.5 9.5L6.5 12.5', paint.accentStrong, 1.5),
  ),
  'figma-dashboard/chip-professional.svg': chip(
    'M3.5 5.5H12.5Q14 5.5 14 7V11.5Q14 13 12.5 13H3.5Q2 13 2 11.5V7Q2 5.5 3.5 5.5ZM5.8 5.3V4Q5.8 3 6.8 3H9.2Q10.2 3 10.2 4V5.3M2.2 8.8H13.8',
  ),
  'figma-dashboard/chip-casual.svg': chip('M8 2A6 6 0 1 1 7.99 2M5.5 9.3Q8 12 10.5 9.3M6 6.2V6.7M10 6.2V6.7'),
  'figma-dashboard/chip-email.svg': chip(
    'M3.5 3.5H12.5Q14 3.5 14 5V11Q14 12.5 12.5 12.5H3.5Q2 12.5 2 11V5Q2 3.5 3.5 3.5ZM2.5 4.6L8 8.8L13.5 4.6',
  ),
  'figma-dashboard/chip-concise.svg': chip(
    'M2 4H14M2 8H8',
    line('M14 8H10.5M12 6.3L10.3 8L12 9.7', paint.accentStrong, 1.5),
    line('M2 12H6', paint.inkSoft, 1.4),
  ),
  'figma-dashboard/chip-bullets.svg': chip(
    'M6.5 4H14M6.5 8H14M6.5 12H14',
    dot(3, 4, 1.2, paint.accentStrong),
    dot(3, 8, 1.2, paint.accentStrong),
    dot(3, 12, 1.2, paint.accentStrong),
  ),
  'figma-dashboard/chip-post.svg': chip(
    'M2.5 6.5V9.5H5L11.5 12.5V3.5L5 6.5ZM5 9.7L5.8 13H7.5L7 10.4',
    line('M13.6 6.6V9.4', paint.accentStrong, 1.5),
  ),
  'figma-styles/hero-app-strip.svg': {
    width: 112,
    height: 28,
    drawing: [
      application(0, paint.basicSoft, line('M8 10H20V18.5H8ZM8 10L14 14.8L20 10', paint.ink, 1.5)),
      application(
        1,
        paint.accentSoft,
        shape(
          'M9 8.5H19Q21 8.5 21 10.5V15.5Q21 17.5 19 17.5H13.5L10 20.5V17.5H9Q7 17.5 7 15.5V10.5Q7 8.5 9 8.5Z',
          paint.accentStrong,
        ),
      ),
      application(2, paint.proSoft, line('M10 8H18V20H10ZM12.3 11.5H15.7M12.3 14.5H15.7', paint.ink, 1.5)),
      application(3, paint.ink, line('M11 10.5L7.8 14L11 17.5M17 10.5L20.2 14L17 17.5', '#FFFFFF', 1.7)),
      application(4, paint.dangerSoft, line('M10 14.5L13 17.3L18.5 10.8', paint.danger, 2)),
    ].join(''),
  },
}
