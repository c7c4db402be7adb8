// Lucide's drawings (ISC licence), the same family that the main window uses, on a canvas of 24 by 24.

import { colors } from '../../../shared/design/tokens'

/**
 * What a drawing needs when a plain path won't do. The painter turns a bare string into `{ path
 * }`, so such an entry takes the colour and stroke width of the whole icon.
 */
export interface Shape {
  /**
   * `stepsOf` reads M, L, H, V, C and A, in capitals or not; another letter, such as Q, would
   * close the shape like Z and raise no error. The two flags of an arc must stand apart: `0 01`
   * would count as two numbers instead of three.
   */
  path: string
  /** Both are otherwise as the whole icon has them. */
  width?: number
  /**
   * Goes before the colour that the caller of `drawIcon` asks for.
   */
  color?: string
  /**
   * The outline is stroked after the filling, so the shape grows by half a stroke on each side.
   */
  isFilled?: boolean
}

/**
 * Two half turns from the leftmost point, since a single arc that ends where it begins would leave
 * `arc` without a centre: `circle(12, 12, 3)` runs from 9 to 15 and back.
 */
const circle = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 0 1 ${2 * r} 0a${r} ${r} 0 0 1 ${-2 * r} 0z`

/** A voice, as five bars; the middle one takes the colour of the icon. */
const bars = (sides?: string): Shape[] => [
  { path: 'M4.1 11.1v1.8M8 8v7.9M16 8.7v6.6M19.9 11.1v1.8', width: 2.2, color: sides },
  { path: 'M12 4.7v14.5', width: 2.2 },
]

/**
 * Shared by `star` and `starred`, so that both have the same contour.
 */
const STAR =
  'M11.525 2.295a.53.53 0 0 1 .95 0l2.31 4.679a2.12 2.12 0 0 0 1.595 1.16l5.166.756a.53.53 0 0 1 .294.904l-3.736 3.638a2.12 2.12 0 0 0-.611 1.878l.882 5.14a.53.53 0 0 1-.771.56l-4.618-2.428a2.12 2.12 0 0 0-1.973 0L6.396 21.01a.53.53 0 0 1-.77-.56l.881-5.139a2.12 2.12 0 0 0-.611-1.879L2.16 9.795a.53.53 0 0 1 .294-.906l5.165-.755a2.12 2.12 0 0 0 1.597-1.16z'
const SPARK =
  'M11.017 2.814a1 1 0 0 1 1.966 0l1.051 5.558a2 2 0 0 0 1.594 1.594l5.558 1.051a1 1 0 0 1 0 1.966l-5.558 1.051a2 2 0 0 0-1.594 1.594l-1.051 5.558a1 1 0 0 1-1.966 0l-1.051-5.558a2 2 0 0 0-1.594-1.594l-5.558-1.051a1 1 0 0 1 0-1.966l5.558-1.051a2 2 0 0 0 1.594-1.594z'

/**
 * Shapes are painted in this order, later ones over earlier ones, and what reaches beyond the
 * canvas is cut off, strokes included. The `h0` lines of `palette` have no length: their round
 * caps alone make the dots.
 */
export const ICONS = {
  mic: ['M12 19v3', 'M19 10v2a7 7 0 0 1-14 0v-2', 'M12 2a3 3 0 0 1 3 3v7a3 3 0 0 1-6 0V5a3 3 0 0 1 3-3z'],
  x: ['M18 6 6 18', 'm6 6 12 12'],
  check: ['M20 6 9 17l-5-5'],
  'chevron-down': ['m6 9 6 6 6-6'],
  star: [STAR],
  'thumbs-up': [
    'M15 5.88 14 10h5.83a2 2 0 0 1 1.92 2.56l-2.33 8A2 2 0 0 1 17.5 22H4a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2h2.76a2 2 0 0 0 1.79-1.11L12 2a3.13 3.13 0 0 1 3 3.88',
    'M7 10v12',
  ],
  'thumbs-down': [
    'M9 18.12 10 14H4.17a2 2 0 0 1-1.92-2.56l2.33-8A2 2 0 0 1 6.5 2H20a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2h-2.76a2 2 0 0 0-1.79 1.11L12 22a3.13 3.13 0 0 1-3-3.88',
    'M17 14V2',
  ],
  lock: [
    'M5 11h14a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2z',
    'M7 11V7a5 5 0 0 1 10 0v4',
  ],
  settings: [
    'M9.671 4.136a2.34 2.34 0 0 1 4.659 0 2.34 2.34 0 0 0 3.319 1.915 2.34 2.34 0 0 1 2.33 4.033 2.34 2.34 0 0 0 0 3.831 2.34 2.34 0 0 1-2.33 4.033 2.34 2.34 0 0 0-3.319 1.915 2.34 2.34 0 0 1-4.659 0 2.34 2.34 0 0 0-3.32-1.915 2.34 2.34 0 0 1-2.33-4.033 2.34 2.34 0 0 0 0-3.831A2.34 2.34 0 0 1 6.35 6.051a2.34 2.34 0 0 0 3.319-1.915',
    circle(12, 12, 3),
  ],
  'book-open': [
    'M12 5v16',
    'M20.001 19A2 2 0 0 0 22 17V5a2 2 0 0 0-1.999-2L16 3.002A5 5 0 0 0 12 5a5 5 0 0 0-4-2H4a2 2 0 0 0-2 2v12a2 2 0 0 0 1.999 2H8a5 5 0 0 1 4 2 5 5 0 0 1 4-2z',
  ],
  palette: [
    'M12 22a1 1 0 0 1 0-20c5.523 0 10 4.029 10 9a5 5 0 0 1-5 5h-2.25a1.75 1.75 0 0 0-1.4 2.8l.3.4a1.75 1.75 0 0 1-1.4 2.8z',
    { path: 'M13.5 6.5h0M17.5 10.5h0M6.5 12.5h0M8.5 7.5h0', width: 3 },
  ],
  'arrow-left-right': ['M8 3 4 7l4 4', 'M4 7h16', 'm16 21 4-4-4-4', 'M20 17H4'],
  wallet: [
    'M19 7V4a1 1 0 0 0-1-1H5a2 2 0 0 0 0 4h15a1 1 0 0 1 1 1v4h-3a2 2 0 0 0 0 4h3a1 1 0 0 0 1-1v-2a1 1 0 0 0-1-1',
    'M3 5v14a2 2 0 0 0 2 2h15a1 1 0 0 0 1-1v-4',
  ],
  clock: [circle(12, 12, 10), 'M12 6v6l4 2'],
  sparkles: [SPARK, 'M20 2v4', 'M22 4h-4', circle(4, 20, 2)],
  starred: [{ path: STAR, isFilled: true }],
  /** The product's mark: its middle bar takes the colour. */
  mark: bars(colors.paper),
  voice: bars(),
  spark: [{ path: SPARK, isFilled: true }],
  stop: [
    {
      path: 'M9 6.5h6A2.5 2.5 0 0 1 17.5 9v6a2.5 2.5 0 0 1-2.5 2.5H9A2.5 2.5 0 0 1 6.5 15V9A2.5 2.5 0 0 1 9 6.5z',
      isFilled: true,
    },
  ],
} satisfies Record<string, (string | Shape)[]>

/**
 * `satisfies` above keeps the keys as literals, so a new entry is a valid name at once and a
 * misspelt one fails the type check.
 */
export type IconName = keyof typeof ICONS
