// What stands around the character: the product's own widget, keys, waves and cards.

import { box, d, dot, group, line, moved, oval, paint, scaled, shape, words } from './paint'

/** The floating widget while it listens. `loudness` runs through it from the right to the left. */
export function widget(
  x: number,
  y: number,
  width: number,
  loudness: (secondsAgo: number) => number,
): string {
  const height = 38
  const count = Math.floor((width - 52) / 9)
  const bars = Array.from({ length: count }, (_, index) => {
    const ends = Math.sin(((index + 1) / (count + 1)) * Math.PI) ** 0.6
    const bar = 4 + loudness((count - 1 - index) * 0.07) * 20 * ends
    return box(x + 19 + index * 9, y + (height - bar) / 2, 4.6, bar, 2.3, paint.accent)
  })
  return [
    box(x, y, width, height, height / 2, paint.inkStrong),
    ...bars,
    box(x + width - 29, y + 13, 12, 12, 3.5, '#FFFFFF'),
  ].join('')
}

export function keycap(x: number, y: number, width: number, label: string, pressed: number): string {
  const down = pressed * 9
  return [
    box(x, y + 9, width, 52, 14, paint.keySide),
    box(x, y + down, width, 50, 14, paint.lineStrong),
    box(x + 2.5, y + 2.5 + down, width - 5, 45, 12, pressed > 0.5 ? paint.accentSoft : paint.key),
    words(x + width / 2, y + 33 + down, 22, paint.ink, label, ' text-anchor="middle"'),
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

export function mug(x: number, y: number): string {
  return [
    line(d`M${x + 20} ${y + 11}C${x + 38} ${y + 8} ${x + 38} ${y + 32} ${x + 18} ${y + 30}`, paint.pro, 7),
    shape(
      d`M${x - 22} ${y}H${x + 22}V${y + 28}Q${x + 22} ${y + 42} ${x + 8} ${y + 42}H${x - 8}Q${x - 22} ${y + 42} ${x - 22} ${y + 28}Z`,
      paint.pro,
    ),
    oval(x, y, 22, 6, '#FBF3D6'),
    oval(x, y + 1, 17, 4, '#A8745A'),
  ].join('')
}
