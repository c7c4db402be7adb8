// What stands around the character: the product's own widget, keys, waves and cards.

import {
  band,
  bars,
  box,
  d,
  dot,
  faded,
  group,
  line,
  moved,
  oval,
  paint,
  scaled,
  shape,
  words,
} from './paint'

type Loudness = (secondsAgo: number) => number

/**
 * The floating widget, its right end at `x`: round while it rests, with the wave of the voice while it listens.
 * What is said runs through it from the right to the left.
 */
export function widget(x: number, y: number, open: number, loudness: Loudness): string {
  const [height, count] = [42, 11]
  const width = height + open * 106
  const [left, middle] = [x - width, y + height / 2]
  const said = Array.from({ length: count }, (_, index) => {
    const ends = Math.sin(((index + 1) / (count + 1)) * Math.PI) ** 0.6
    return 5 + loudness((count - 1 - index) * 0.07) * 22 * ends
  })
  return [
    box(left, y, width, height, height / 2, paint.inkStrong),
    faded(
      1 - open * 2.5,
      bars([x - 21, middle], [6, 12, 20, 12, 6], {
        step: 6.6,
        width: 4.8,
        colour: '#FFFFFF',
        accent: [2, paint.pro],
      }),
    ),
    faded(
      open * 2.5 - 1.5,
      bars([left + 67, middle], said, { step: 9, width: 4.8, colour: paint.accent }),
      box(x - 30, middle - 6.5, 13, 13, 3.5, '#FFFFFF'),
    ),
  ].join('')
}

export function keycap(x: number, y: number, label: string, pressed: number): string {
  const down = pressed * 10
  return [
    box(x, y + 10, 108, 54, 15, paint.keySide),
    box(x, y + down, 108, 52, 15, paint.lineStrong),
    box(x + 2.5, y + 2.5 + down, 103, 47, 12.5, pressed > 0.5 ? paint.accentSoft : paint.key),
    words(x + 64, y + 35 + down, 24, paint.ink, label),
  ].join('')
}

export function card(x: number, y: number, width: number, height: number, ...content: string[]): string {
  return [
    box(x, y, width, height, 16, paint.lineStrong),
    box(x + 2.5, y + 2.5, width - 5, height - 5, 13.5, paint.card),
    moved(x, y, ...content),
  ].join('')
}

/** Written text: a line that grows from its left end. */
export const written = (
  x: number,
  y: number,
  width: number,
  done: number,
  colour: string = paint.basic,
): string => (done < 0.03 ? '' : box(x, y, Math.max(8, width * done), 8, 4, colour))

export const tick = (x: number, y: number, size: number, colour = '#FFFFFF'): string =>
  line(
    d`M${x - size * 0.45} ${y + size * 0.02}l${size * 0.32} ${size * 0.32}l${size * 0.58} ${-size * 0.64}`,
    colour,
    size * 0.22,
  )

/** The star that stands for polishing. */
export function star(x: number, y: number, size: number, colour: string = paint.pro): string {
  const [s, w] = [size, size * 0.2]
  return shape(
    d`M${x} ${y - s}Q${x + w} ${y - w} ${x + s} ${y}Q${x + w} ${y + w} ${x} ${y + s}Q${x - w} ${y + w} ${x - s} ${y}Q${x - w} ${y - w} ${x} ${y - s}Z`,
    colour,
    ` stroke="${colour}" stroke-width="${Math.round(size * 0.2)}" stroke-linejoin="round"`,
  )
}

export function toggle(x: number, y: number, on: number): string {
  return [
    box(x, y, 44, 26, 13, on > 0.5 ? paint.accent : paint.lineStrong),
    dot(x + 13 + on * 18, y + 13, 9.5, '#FFFFFF'),
  ].join('')
}

export const microphoneGlyph = (x: number, y: number, colour: string): string =>
  group(
    d`translate(${x} ${y})`,
    box(-4.5, -11, 9, 15, 4.5, colour),
    line('M-9-1C-9 11 9 11 9-1M0 8V12', colour, 2.8),
  )

/** The bar that stands where the next word will. */
export const caretGlyph = (x: number, y: number, colour: string): string =>
  line(
    d`M${x - 5} ${y - 10}Q${x} ${y - 10} ${x} ${y - 6}Q${x} ${y - 10} ${x + 5} ${y - 10}M${x} ${y - 6}V${y + 6}M${x - 5} ${y + 10}Q${x} ${y + 10} ${x} ${y + 6}Q${x} ${y + 10} ${x + 5} ${y + 10}`,
    colour,
    2.8,
  )

export const badge = (
  x: number,
  y: number,
  r: number,
  colour: string,
  size: number,
  ...content: string[]
): string => scaled([x, y], size, dot(x, y, r, colour), ...content)

/** Stands on (0, 0) and is held with both hands. */
export const mug = [
  shape('M-23-42H23V-14Q23 0 9 0H-9Q-23 0-23-14Z', paint.pro),
  band('M-23-15H23', paint.proSoft, 7),
  oval(0, -42, 23, 6, paint.proSoft),
  oval(0, -41, 18, 4, '#A8745A'),
].join('')
