import { d, dot, group, line, oval, paint, shape } from '../paint'
import type { Pose } from './pose'

const FACE =
  'M0-33C-6-33-10-38-16-42C-42-58-70-36-68-4C-67 8-71 14-71 26C-71 53-38 68 0 68C38 68 71 53 71 26C71 14 67 8 68-4C70-36 42-58 16-42C10-38 6-33 0-33Z'

function eye(x: number, y: number, { eyes = 'open', blinks = false }: Pose): string {
  if (eyes === 'happy')
    return line(d`M${x - 11} ${y + 4}Q${x} ${y - 12} ${x + 11} ${y + 4}`, paint.inkStrong, 5.5)
  if (eyes === 'closed' || blinks)
    return line(d`M${x - 11} ${y + 2}Q${x} ${y + 10} ${x + 11} ${y + 2}`, paint.inkStrong, 5)
  return [
    oval(x, y, 10.5, 13.5, paint.inkStrong),
    dot(x + 3.6, y - 5, 4.1, '#FFFFFF'),
    dot(x - 4, y + 6, 1.9, '#FFFFFF'),
  ].join('')
}

function mouth({ mouth = 0, rounded = false }: Pose): string {
  if (mouth < 0.06) return line('M-14 35Q0 48 14 35', paint.inkStrong, 4.5)
  if (rounded) return oval(0, 43, 7 + mouth * 4, 5 + mouth * 9, paint.mouth)
  const [half, deep] = [15 + mouth * 4, 7 + mouth * 17]
  const low = 34 + deep
  const lips = d`M${-half} 34Q0 38 ${half} 34C${half} ${low - deep * 0.2} ${half * 0.55} ${low} 0 ${low}C${-half * 0.55} ${low} ${-half} ${low - deep * 0.2} ${-half} 34Z`
  return [
    shape(lips, paint.mouth, ` stroke="${paint.mouth}" stroke-width="3" stroke-linejoin="round"`),
    mouth > 0.35 ? oval(0, low - 3, half * 0.56, deep * 0.26, paint.tongue) : '',
  ].join('')
}

/** Around its own middle, 176 units wide without the ears. Turning it moves the face further than the ears. */
export function head(pose: Pose): string {
  const [lookX, lookY] = pose.look ?? [0, 0]
  const ear = (side: number) => {
    const [x, y] = [side * 84 - lookX * 5, -2 - lookY * 4]
    return dot(x, y, 29, paint.fur) + oval(x + side * 1.5, y + 1, 17, 18, paint.faceShade)
  }
  const brow = (side: number) => line(d`M${side * 25} -27Q${side * 33} -30 ${side * 39} -23`, paint.brow, 4.5)
  return [
    ear(-1),
    ear(1),
    shape('M-20-74C-20-92-8-106 12-108C7-101 7-97 9-93C16-98 26-98 33-93C24-90 20-84 20-74Z', paint.fur),
    shape('M0-82C52-82 84-48 87-4C90 46 54 76 0 76C-54 76-90 46-87-4C-84-48-52-82 0-82Z', paint.fur),
    group(
      d`translate(${lookX * 9} ${lookY * 7})`,
      shape(FACE, paint.face),
      oval(-52, 29, 11.5, 8, paint.blush),
      oval(52, 29, 11.5, 8, paint.blush),
      group(
        d`translate(${lookX * 4} ${lookY * 3})`,
        brow(-1),
        brow(1),
        eye(-32, 1, pose),
        eye(32, 1, pose),
        shape('M-7.5 18C-7.5 14 7.5 14 7.5 18C7.5 22.5 3 25 0 25C-3 25-7.5 22.5-7.5 18Z', paint.fur),
        mouth(pose),
      ),
    ),
  ].join('')
}
