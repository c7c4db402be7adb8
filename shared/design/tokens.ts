// The one set of colours, type, radii, spacing and motion. The window's style sheet and the floating widget
// both read it, so that they are plainly one product.

export const colors = {
  /** Text and dark surfaces: a deep slate instead of black. */
  ink: '#233444',
  inkStrong: '#1A2430',
  /** Small text that steps back, on every light ground. */
  inkSoft: '#546475',
  /** On dark ground, or for ornaments: too faint to be read on paper. */
  inkFaint: '#93A0AC',
  /** Backgrounds: warm paper, white cards, hairlines between them. */
  paper: '#F7F6F4',
  card: '#FFFFFF',
  line: '#E6E3DD',
  lineStrong: '#DCD8D1',
  /** Around whatever can be filled in or switched, which weak eyes must find. */
  edge: '#7F8C98',
  /** The voice: whatever listens, works or is switched on. Small text in the strong one reads on every light ground. */
  accent: '#5DC6C3',
  accentStrong: '#1F716E',
  accentSoft: '#CDE9E7',
  /** Pro is warm, Basic is cool. */
  pro: '#F2D56D',
  proSoft: '#FBF3D6',
  basic: '#B1C8D9',
  basicSoft: '#D4E5F1',
  danger: '#C24E62',
  dangerSoft: '#F8E4E7',
  success: '#2A7855',
} as const

export const type = {
  family: '"Inter Variable", "Inter", system-ui, sans-serif',
  /** Pixel size and line height. */
  caption: [12, 16],
  body: [14, 20],
  lead: [16, 24],
  title: [20, 28],
  display: [30, 38],
} as const

export const radii = { small: 8, control: 10, card: 16, panel: 20, pill: 999 } as const

/** Everything stands on a grid of four pixels. */
export const space = (steps: number): number => steps * 4

export const motion = {
  /** Milliseconds: a press answers at once, a surface takes its time. */
  fast: 120,
  normal: 200,
  /** Leaves quickly and settles softly. */
  easing: [0.2, 0.8, 0.2, 1],
  spring: { stiffness: 320, damping: 32, mass: 0.9 },
} as const
