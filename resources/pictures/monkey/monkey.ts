// The product's character: drawn once, as parts, and posed for every picture.

import { bars, box, d, group, line, oval, paint, shape } from '../paint'
import { arm, RESTING } from './arm'
import { head } from './head'
import type { Pose } from './pose'

const JUMPER =
  'M-32-132C-52-118-64-74-66-36C-67-14-52-5 0-5C52-5 67-14 66-36C64-74 52-118 32-132C16-140-16-140-32-132Z'

/** The product's wave, as it stands on the chest. */
const wave = bars([0, -80], [8, 18, 29, 18, 8], {
  step: 9.5,
  width: 5,
  colour: '#FFFFFF',
  accent: [2, paint.pro],
})

const mirrored = (drawing: string) => group('scale(-1 1)', drawing)

const foot = (side: number) =>
  group(
    d`translate(${side * 50} -17) rotate(${side * 14})`,
    oval(0, 0, 31, 20, paint.furShade),
    oval(0, -1, 31, 19, paint.fur),
    oval(side * 3, 0, 18, 10.5, paint.faceShade),
  )

function tail({ tail = 0, tailSide = 1 }: Pose): string {
  const curl = d`M54-24C104-14 ${128 + tail * 5} -44 ${116 + tail * 9} -76C${106 + tail * 12} -102 ${78 + tail * 14} -88 ${90 + tail * 12} -72`
  return group(`scale(${tailSide} 1)`, line(curl, paint.furShade, 14))
}

export function monkey(pose: Pose = {}): string {
  const left = arm(pose.left ?? RESTING)
  const right = arm(pose.right ?? RESTING)
  const stretch = pose.stretch ?? 1
  const stretched = d`scale(${2 - stretch} ${stretch})`
  const arms = group(stretched, pose.lap ?? '', mirrored(left.sleeve), right.sleeve)
  return [
    tail(pose),
    group(
      stretched,
      `<clipPath id="jumper"><path d="${JUMPER}"/></clipPath>`,
      shape(JUMPER, paint.knit),
      '<g clip-path="url(#jumper)">',
      box(-80, -21, 160, 30, 0, paint.knitLight),
      mirrored(left.shadow),
      right.shadow,
      oval(0, -128, 60, 27, paint.knitShade),
      oval(0, -131, 50, 25, paint.knitLight),
      '</g>',
      wave,
    ),
    foot(-1),
    foot(1),
    pose.before ? '' : arms,
    group(d`translate(0 ${-194 * stretch}) rotate(${pose.tilt ?? 0} 0 60)`, head(pose)),
    pose.before ? arms : '',
  ].join('')
}
