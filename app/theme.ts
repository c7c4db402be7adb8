/*
 * Turns the shared design tokens into the text of a Tailwind theme block: a list of name and value
 * pairs is built first, then printed as one custom property per line.
 */
import { colors, motion, radii, type } from '../shared/design/tokens.ts'

/**
 * Turns "inkStrong" into "ink-strong".
 */
const kebab = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)

/**
 * The reset of the colour names has to come first, as it clears those before it. The font family
 * is split off because the other type entries are pairs of size and line height.
 */
function variables(): [string, string | number][] {
  const { family, ...sizes } = type
  return [
    // Nothing but the product's own colours can be named.
    ['color-*', 'initial'],
    ['color-white', '#fff'],
    ...Object.entries(colors).map(([name, value]): [string, string] => [`color-${kebab(name)}`, value]),
    ['font-sans', family],
    ...Object.entries(sizes).flatMap(([name, [size, line]]): [string, string][] => [
      [`text-${name}`, `${size}px`],
      [`text-${name}--line-height`, `${line}px`],
    ]),
    ...Object.entries(radii).map(([name, value]): [string, string] => [`radius-${name}`, `${value}px`]),
    ['ease-settle', `cubic-bezier(${motion.easing.join(', ')})`],
    ['default-transition-duration', `${motion.fast}ms`],
    ['default-transition-timing-function', 'var(--ease-settle)'],
  ]
}

/** The design tokens as variables and utilities of the style sheet: `bg-paper`, `text-title`, `rounded-card`. */
export function themeCss(): string {
  const lines = variables().map(([name, value]) => `  --${name}: ${value};`)
  return `\n@theme static {\n${lines.join('\n')}\n}\n`
}
