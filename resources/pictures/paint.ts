// What all drawings are made of: the palette, a few shapes, and movement as plain functions of time.

import { colors } from '../../shared/design/tokens'

export const paint = {
  ...colors,
  fur: '#46596B',
  furShade: '#384958',
  face: '#FCEBD9',
  faceShade: '#F3D6BD',
  brow: '#858C92',
  blush: '#F4AE98',
  mouth: '#8C3F4B',
  tongue: '#EE8D85',
  knit: colors.accent,
  knitShade: '#4FB6B3',
  knitLight: '#83D7D4',
  key: '#FFFFFF',
  keySide: '#D3CFC7',
} as const

export type Point = readonly [x: number, y: number]

const round = (value: number) => Math.round(value * 100) / 100

/** Writes numbers short: the drawings are read by people and kept in the repository. */
export const d = (parts: TemplateStringsArray, ...values: (number | string)[]): string =>
  parts.reduce((text, part, index) => {
    const value = values[index - 1]
    return text + (typeof value === 'number' ? round(value) : value) + part
  })

export const group = (transform: string, ...content: string[]): string =>
  `<g transform="${transform}">${content.join('')}</g>`

export const moved = (x: number, y: number, ...content: string[]) =>
  group(d`translate(${x} ${y})`, ...content)

/** Grows out of a point; nothing is drawn before it begins. */
export function scaled([x, y]: Point, size: number, ...content: string[]): string {
  return size < 0.1 ? '' : group(d`translate(${x} ${y}) scale(${size}) translate(${-x} ${-y})`, ...content)
}

export function faded(opacity: number, ...content: string[]): string {
  if (opacity < 0.01) return ''
  return opacity > 0.99 ? content.join('') : `<g opacity="${round(opacity)}">${content.join('')}</g>`
}

export const shape = (path: string, fill: string, more = ''): string =>
  `<path d="${path}" fill="${fill}"${more}/>`

const stroke = (path: string, colour: string, width: number, ends: string): string =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${round(width)}" stroke-linejoin="round"${ends}/>`

export const line = (path: string, colour: string, width: number): string =>
  stroke(path, colour, width, ' stroke-linecap="round"')

/** A line that ends where its path does. */
export const band = (path: string, colour: string, width: number): string => stroke(path, colour, width, '')

export const oval = (x: number, y: number, rx: number, ry: number, fill: string, turn = 0): string =>
  d`<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}"${turn ? d` transform="rotate(${turn} ${x} ${y})"` : ''}/>`

export const dot = (x: number, y: number, r: number, fill: string): string => oval(x, y, r, r, fill)

export const box = (x: number, y: number, w: number, h: number, r: number, fill: string, more = ''): string =>
  d`<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${fill}"${more}/>`

interface Bars {
  step: number
  width: number
  colour: string
  /** One of them may stand out. */
  accent?: readonly [index: number, colour: string]
}

/** Upright bars around a point: how this product shows a voice. */
export const bars = (
  [x, y]: Point,
  heights: readonly number[],
  { step, width, colour, accent }: Bars,
): string =>
  heights
    .map((height, index) => {
      const left = x + (index - (heights.length - 1) / 2) * step - width / 2
      return box(left, y - height / 2, width, height, width / 2, index === accent?.[0] ? accent[1] : colour)
    })
    .join('')

export const words = (x: number, y: number, size: number, colour: string, text: string, more = ''): string =>
  d`<text x="${x}" y="${y}" font-family="Inter" font-size="${size}" font-weight="600" fill="${colour}"${more}>${text}</text>`
