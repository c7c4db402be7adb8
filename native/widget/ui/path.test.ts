/*
 * Feeds short paths to `stepsOf` and compares the steps, angles in radians, then checks that the
 * real icons keep to the one kind of arc it can draw.
 */
import { expect, it } from 'vitest'
import { ICONS } from './icons'
import { type Step, stepsOf } from './path'

/**
 * Two decimals are enough for angles such as 1.57. The `|| 0` turns -0 into 0, which `toEqual`
 * would tell apart.
 */
const rounded = (steps: Step[]) =>
  steps.map((step) =>
    step.map((part) => (typeof part === 'number' ? Math.round(part * 100) / 100 || 0 : part)),
  )

// In the first row, `-1.5.5` holds two numbers, -1.5 and .5, and moves the pen from 6, 18 to 4.5,
// 18.5.
it.each<[what: string, path: string, steps: Step[]]>([
  [
    'lines from the pen and from the corner',
    'M18 6 6 18m-1.5.5h2V3z',
    [
      ['moveTo', 18, 6],
      ['lineTo', 6, 18],
      ['moveTo', 4.5, 18.5],
      ['lineTo', 6.5, 18.5],
      ['lineTo', 6.5, 3],
      ['closePath'],
    ],
  ],
  [
    'what follows a closed shape',
    'M2 2h3zl1 1',
    [['moveTo', 2, 2], ['lineTo', 5, 2], ['closePath'], ['lineTo', 3, 3]],
  ],
  [
    'a curve',
    'M1 1c1 0 2 1 2 2',
    [
      ['moveTo', 1, 1],
      ['curveTo', 2, 1, 3, 2, 3, 3],
    ],
  ],
  [
    'a quarter of a circle',
    'M3 0a3 3 0 0 1-3 3',
    [
      ['moveTo', 3, 0],
      ['arc', 0, 0, 3, 0, 1.57],
    ],
  ],
  [
    'the other three',
    'M3 0A3 3 0 1 0 0 3',
    [
      ['moveTo', 3, 0],
      ['arcNegative', 0, 0, 3, 0, 1.57],
    ],
  ],
  [
    'a circle that is too small',
    'M0 0a1 1 0 0 1 4 0',
    [
      ['moveTo', 0, 0],
      ['arc', 2, 0, 2, 3.14, 0],
    ],
  ],
])('reads %s', (_, path, steps) => {
  expect(rounded(stepsOf(path))).toEqual(steps)
})

it('draws no icon with an ellipse, which it would take for a circle', () => {
  const paths = Object.values(ICONS)
    .flat()
    .map((shape) => (typeof shape === 'string' ? shape : shape.path))
  // `arc` is given the first radius alone, so a differing second one would be dropped silently.
  // The path is the message of a failure.
  for (const path of paths)
    for (const [, x, y] of path.matchAll(/a(\S+) (\S+) 0 [01] [01]/gi)) expect(x, path).toBe(y)
})
