import { band, d, dot, group, line, oval, type Point, paint } from '../paint'
import type { Hand } from './pose'

const SHOULDER: Point = [38, -106]
const WRIST = 20
/** So much of an arm is one piece with the jumper and throws no shadow on it. */
const HIDDEN = 0.55

export const RESTING: Hand = { at: [35, -56], elbow: [38, 2] }

function hand({ shape = 'paw', turn = 0, at: [x, y] }: Hand): string {
  const finger = (angle: number, length: number) => {
    const radians = (angle * Math.PI) / 180
    return line(d`M0 0L${Math.sin(radians) * length} ${-Math.cos(radians) * length}`, paint.fur, 12.5)
  }
  const fingers = {
    paw: '',
    open: finger(-27, 23) + finger(1, 26) + finger(29, 23) + finger(-80, 20) + dot(0, 0, 17.5, paint.fur),
    point: finger(0, 29) + finger(-72, 14),
    thumb: finger(-4, 27),
  }[shape]
  const inside = {
    paw: line('M-5 9V13.5M4 9V13.5', paint.furShade, 2.8),
    open: oval(0, 1, 10, 9, paint.faceShade),
    point: '',
    thumb: line('M-13-4H-4M-14 3H-4M-12 10H-4', paint.furShade, 2.5),
  }[shape]
  return group(d`translate(${x} ${y}) rotate(${turn})`, fingers, dot(0, 0, 16.5, paint.fur), inside)
}

/** The right arm: a soft tube from the shoulder to the hand, whose sleeve ends where the wrist begins. */
export function arm(target: Hand): { sleeve: string; shadow: string } {
  const [sx, sy] = SHOULDER
  const [hx, hy] = target.at
  const [outwards, downwards] = target.elbow ?? [0, 0]
  const [cx, cy] = [(sx + hx) / 2 + outwards, (sy + hy) / 2 + downwards]

  const between = (a: number, b: number, t: number) => a + (b - a) * t
  const at = (t: number): Point => [
    between(between(sx, cx, t), between(cx, hx, t), t),
    between(between(sy, cy, t), between(cy, hy, t), t),
  ]
  const length =
    Math.hypot(cx - sx, cy - sy) / 2 + Math.hypot(hx - cx, hy - cy) / 2 + Math.hypot(hx - sx, hy - sy) / 2
  const cuff = Math.max(0.45, 1 - WRIST / length)
  const [ex, ey] = at(cuff)
  const toHand = Math.hypot(hx - ex, hy - ey) || 1
  const across = [((ey - hy) / toHand) * 10.5, ((hx - ex) / toHand) * 10.5] as const
  const [ox, oy] = at(HIDDEN)
  const [px, py] = [between(cx, hx, HIDDEN), between(cy, hy, HIDDEN)]
  return {
    shadow: line(d`M${ox} ${oy}Q${px} ${py} ${hx} ${hy}`, paint.knitShade, 36),
    sleeve: [
      line(d`M${ex} ${ey}L${hx} ${hy}`, paint.fur, 21),
      band(d`M${sx} ${sy}Q${between(sx, cx, cuff)} ${between(sy, cy, cuff)} ${ex} ${ey}`, paint.knit, 30),
      dot(sx, sy, 15, paint.knit),
      line(
        d`M${ex - across[0]} ${ey - across[1]}L${ex + across[0]} ${ey + across[1]}`,
        paint.knitLight,
        11.5,
      ),
      hand(target),
    ].join(''),
  }
}
