import { monkey } from '../monkey/monkey'
import type { Pose } from '../monkey/pose'
import { bars, box, dot, faded, group, line, moved, oval, paint, shape } from '../paint'
import { star } from '../things'
import type { Still } from './still'

/** The character with room on both sides, and the ground that it sits on. */
function portrait(width: number, pose: Pose, ...around: string[]): Still {
  const shadow = faded(0.08, oval(0, -3, 112, 9, paint.ink))
  return { width, height: 320, drawing: moved(width / 2, 312, shadow, monkey(pose), ...around) }
}

const laptop = [
  shape('M-62-90Q-62-102-50-102H50Q62-102 62-90L68-12H-68Z', paint.basicSoft),
  shape('M-62-90Q-62-102-50-102H50Q62-102 62-90L62.6-82H-62.6Z', '#E9F2F8'),
  box(-80, -16, 160, 13, 6.5, paint.basic),
  bars([0, -50], [10, 22, 34, 22, 10], {
    step: 11,
    width: 6,
    colour: paint.ink,
    accent: [2, paint.accentStrong],
  }),
].join('')

const present = [
  box(-46, -74, 92, 70, 10, paint.pro),
  box(-9, -74, 18, 70, 0, paint.danger),
  box(-53, -84, 106, 24, 8, '#F8E38F'),
  box(-9, -84, 18, 24, 0, paint.danger),
  shape('M0-84C-10-112-42-114-40-96C-38-84-14-82 0-84C14-82 38-84 40-96C42-114 10-112 0-84Z', paint.danger),
  shape(
    'M-8-88C-16-100-30-103-30-96C-30-90-18-88-8-88ZM8-88C16-100 30-103 30-96C30-90 18-88 8-88Z',
    '#A63E51',
  ),
  dot(0, -87, 8.5, '#D8687B'),
].join('')

const confetti = (
  [
    [-168, -262, 20, paint.pro],
    [-132, -296, -30, paint.accent],
    [-176, -206, 60, paint.blush],
    [-148, -110, 15, paint.basic],
    [-104, -272, 75, paint.basic],
    [170, -250, -25, paint.accent],
    [128, -290, 35, paint.pro],
    [178, -196, -60, paint.basic],
    [156, -104, 40, paint.blush],
    [98, -268, -70, paint.blush],
  ] as const
).map(([x, y, turn, colour]) => group(`rotate(${turn} ${x} ${y})`, box(x - 8, y - 4.5, 16, 9, 2.5, colour)))

const CHEERS = { at: [138, -174], elbow: [8, 20], turn: 22, shape: 'open' } as const

/** The character where nothing moves, by its file below resources/icons/. */
export const portraits: Record<string, Still> = {
  'all-set-monkey.svg': portrait(
    380,
    { eyes: 'happy', mouth: 1, tail: 1, left: CHEERS, right: CHEERS },
    ...confetti,
    star(-176, -160, 9),
    star(150, -142, 7, paint.accent),
  ),
  'sleepy-monkey.svg': portrait(
    290,
    {
      eyes: 'closed',
      tilt: 7,
      look: [0.1, 0.5],
      left: { at: [62, -44], elbow: [28, 4] },
      right: { at: [62, -44], elbow: [28, 4] },
    },
    laptop,
    line('M92-276H108L92-258H108', paint.basic, 5.5),
    line('M118-300H129L118-288H129', paint.basic, 4.5),
  ),
  'gift-monkey.svg': portrait(290, {
    mouth: 0.8,
    tilt: -4,
    left: { at: [47, -44], elbow: [34, 0] },
    right: { at: [47, -44], elbow: [34, 0] },
    lap: present,
  }),
}
