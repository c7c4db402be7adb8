// The product's character. It sits on the ground at (0, 0), some 300 units high, and is posed, never redrawn.

import { box, d, dot, faded, group, line, oval, type Point, paint, shape } from './paint'

export interface Hand {
  at: Point
  /** How far the elbow stands off the straight way; the sign chooses the side. */
  bend?: number
  turn?: number
  shape?: 'paw' | 'grip' | 'open' | 'point' | 'thumb'
}

export interface Pose {
  /** Where it looks, from -1 to 1. */
  look?: Point
  tilt?: number
  lean?: number
  /** Breath: above 1 it stretches. */
  stretch?: number
  eyes?: 'open' | 'happy' | 'closed'
  blink?: number
  brows?: number
  /** 0 smiles with closed lips, 1 laughs or speaks widely. */
  mouth?: number
  /** A round mouth in place of a wide one. */
  rounded?: boolean
  left?: Hand
  right?: Hand
  tail?: number
  /** The side that the tail curls up on. */
  tailSide?: 1 | -1
  /** Lies between body and arms: what is held in the lap. */
  lap?: string
}

const REST_LEFT: Hand = { at: [-33, -40], bend: 21, turn: 40 }
const REST_RIGHT: Hand = { at: [33, -40], bend: -21, turn: -40 }
const SHOULDER: Point = [40, -106]

const BODY =
  'M-32-132C-52-118-64-74-66-36C-67-14-52-5 0-5C52-5 67-14 66-36C64-74 52-118 32-132C16-140-16-140-32-132Z'

function hand({ shape: kind = 'paw', turn = 0, at: [x, y] }: Hand, side: number): string {
  const finger = (angle: number, length: number) => {
    const radians = (angle * Math.PI) / 180
    return line(d`M0 0L${Math.sin(radians) * length} ${-Math.cos(radians) * length}`, paint.fur, 11)
  }
  const fingers = {
    paw: '',
    grip: finger(-70, 14),
    open: finger(-26, 25) + finger(0, 28) + finger(26, 25) + finger(-78, 21),
    point: finger(0, 31) + finger(-70, 15),
    thumb: finger(-4, 28),
  }[kind]
  return group(d`translate(${x} ${y}) rotate(${turn}) scale(${side} 1)`, fingers, dot(0, 0, 16.5, paint.fur))
}

function arm(side: number, target: Hand): { sleeve: string; shadow: string } {
  const [sx, sy] = [SHOULDER[0] * side, SHOULDER[1]]
  const [hx, hy] = target.at
  const length = Math.hypot(hx - sx, hy - sy) || 1
  const bend = target.bend ?? 0
  const [cx, cy] = [
    (sx + hx) / 2 + ((sy - hy) / length) * bend * 2,
    (sy + hy) / 2 + ((hx - sx) / length) * bend * 2,
  ]
  const at = (t: number) => [
    (1 - t) ** 2 * sx + 2 * t * (1 - t) * cx + t ** 2 * hx,
    (1 - t) ** 2 * sy + 2 * t * (1 - t) * cy + t ** 2 * hy,
  ]
  // The sleeve ends where the wrist begins, whatever the length of the arm.
  const cuff = Math.max(0.4, 1 - 21 / length)
  const part = (end: number) => {
    const [ex, ey] = at(end)
    return d`M${sx} ${sy}Q${sx + (cx - sx) * end} ${sy + (cy - sy) * end} ${ex!} ${ey!}`
  }
  const [bx, by] = at(cuff - 0.06)
  const [ex, ey] = at(cuff)
  const step = Math.hypot(ex! - bx!, ey! - by!) || 1
  const across = [((by! - ey!) / step) * 11, ((ex! - bx!) / step) * 11] as const
  const whole = d`M${sx} ${sy}Q${cx} ${cy} ${hx} ${hy}`
  return {
    shadow: line(whole, paint.knitShade, 36),
    sleeve: [
      line(whole, paint.fur, 22),
      line(part(cuff - 0.02), paint.knit, 30),
      // The cuff, a short thick roll across the wrist.
      line(
        d`M${ex! - across[0]} ${ey! - across[1]}L${ex! + across[0]} ${ey! + across[1]}`,
        paint.knitLight,
        11,
      ),
      hand(target, side),
    ].join(''),
  }
}

function eye(x: number, y: number, { eyes = 'open', blink = 0 }: Pose): string {
  if (eyes === 'happy')
    return line(d`M${x - 10} ${y + 3}Q${x} ${y - 12} ${x + 10} ${y + 3}`, paint.inkStrong, 5.5)
  if (eyes === 'closed' || blink > 0.7)
    return line(d`M${x - 10} ${y + 1}Q${x} ${y + 9} ${x + 10} ${y + 1}`, paint.inkStrong, 5)
  return (
    oval(x, y, 10.5, 13.5 * (1 - blink * 0.8), paint.inkStrong) +
    faded(1 - blink, dot(x + 3.4, y - 5, 3.9, '#FFFFFF'))
  )
}

function mouth({ mouth = 0, rounded = false }: Pose): string {
  if (mouth < 0.06) return line('M-14 35Q0 48 14 35', paint.inkStrong, 4.5)
  if (rounded) return oval(0, 43, 7 + mouth * 4, 5 + mouth * 9, paint.mouth)
  const [w, h] = [16 + mouth * 4, 8 + mouth * 17]
  const lips = d`M${-w} 34Q0 38 ${w} 34C${w} ${34 + h * 0.8} ${w * 0.55} ${34 + h} 0 ${34 + h}C${-w * 0.55} ${34 + h} ${-w} ${34 + h * 0.8} ${-w} 34Z`
  return shape(lips, paint.mouth) + (mouth > 0.35 ? oval(0, 31 + h, w * 0.56, h * 0.26, paint.tongue) : '')
}

export function head(pose: Pose = {}): string {
  const [lookX, lookY] = pose.look ?? [0, 0]
  const ear = (side: number) => {
    const [x, y] = [side * 84 - lookX * 5, -2 - lookY * 4]
    return dot(x, y, 29, paint.fur) + oval(x + side * 1.5, y + 1, 17, 18, paint.faceShade)
  }
  const [fx, fy] = [lookX * 9, lookY * 7]
  const brows = pose.brows ?? 0
  const brow = (side: number) =>
    line(
      d`M${side * 24} ${-24 - brows * 3}Q${side * 32} ${-30 - brows * 4} ${side * 40} ${-23 - brows * 2}`,
      paint.fur,
      4.5,
    )
  return [
    ear(-1),
    ear(1),
    shape('M-20-74C-20-92-8-106 12-108C7-101 7-97 9-93C16-98 26-98 33-93C24-90 20-84 20-74Z', paint.fur),
    shape('M0-82C52-82 84-48 87-4C90 46 54 76 0 76C-54 76-90 46-87-4C-84-48-52-82 0-82Z', paint.fur),
    group(
      d`translate(${fx} ${fy})`,
      shape(
        'M0-33C-6-33-10-38-16-42C-42-58-70-36-68-4C-67 8-71 14-71 26C-71 53-38 68 0 68C38 68 71 53 71 26C71 14 67 8 68-4C70-36 42-58 16-42C10-38 6-33 0-33Z',
        paint.face,
      ),
      oval(-52, 29, 11.5, 8, paint.blush),
      oval(52, 29, 11.5, 8, paint.blush),
      group(
        d`translate(${lookX * 4} ${lookY * 3})`,
        eye(-32, 1, pose),
        eye(32, 1, pose),
        brows ? brow(-1) + brow(1) : '',
        shape('M-7.5 18C-7.5 14 7.5 14 7.5 18C7.5 22.5 3 25 0 25C-3 25-7.5 22.5-7.5 18Z', paint.fur),
        mouth(pose),
      ),
    ),
  ].join('')
}

/** The product's wave, as it stands on the chest. */
const mark = [-20, -10, 0, 10, 20]
  .map((x, index) => {
    const height = [9, 20, 32, 20, 9][index]!
    return box(x - 2.75, -62 - height / 2, 5.5, height, 2.75, index === 2 ? paint.pro : '#FFFFFF')
  })
  .join('')

export function monkey(pose: Pose = {}): string {
  const left = arm(-1, pose.left ?? REST_LEFT)
  const right = arm(1, pose.right ?? REST_RIGHT)
  const wag = pose.tail ?? 0
  const stretch = pose.stretch ?? 1
  const foot = (side: number) =>
    group(
      d`translate(${side * 50} -17) rotate(${side * 14})`,
      oval(0, 0, 31, 20, paint.furShade),
      oval(0, -1, 31, 19, paint.fur),
      oval(side * 3, 0, 18, 10.5, paint.faceShade),
    )
  return [
    group(
      `scale(${pose.tailSide ?? 1} 1)`,
      line(
        d`M54-24C104-14 ${128 + wag * 5} -44 ${116 + wag * 9} -76C${106 + wag * 12} -102 ${78 + wag * 14} -88 ${90 + wag * 12} -72`,
        paint.furShade,
        14,
      ),
    ),
    group(
      d`rotate(${pose.lean ?? 0}) scale(${2 - stretch} ${stretch})`,
      `<clipPath id="jumper"><path d="${BODY}"/></clipPath>`,
      shape(BODY, paint.knit),
      '<g clip-path="url(#jumper)">',
      oval(0, -128, 74, 24, paint.knitShade),
      box(-80, -22, 160, 30, 0, paint.knitShade),
      left.shadow,
      right.shadow,
      '</g>',
      mark,
    ),
    foot(-1),
    foot(1),
    pose.lap ?? '',
    group(
      d`rotate(${pose.lean ?? 0}) scale(${2 - stretch} ${stretch})`,
      left.sleeve,
      right.sleeve,
      group(d`translate(0 -194) rotate(${pose.tilt ?? 0} 0 60)`, head(pose)),
    ),
  ].join('')
}
