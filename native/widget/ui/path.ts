// Path data, as SVG writes it, in steps that cairo draws. The library that draws whole SVG files takes 7 MB.

type Point = [x: number, y: number]

export type Step =
  | ['moveTo' | 'lineTo', ...Point]
  | ['curveTo', ...Point, ...Point, ...Point]
  | ['arc' | 'arcNegative', ...Point, radius: number, fromAngle: number, toAngle: number]
  | ['closePath']

const COMMAND = /([a-z])([^a-z]*)/gi
const NUMBER = /-?(\d*\.)?\d+/g
/** How many numbers a command takes. More of them repeat it. */
const COUNTS: Record<string, number> = { m: 2, l: 2, h: 1, v: 1, c: 6, a: 7 }

export function stepsOf(path: string): Step[] {
  const steps: Step[] = []
  let start: Point = [0, 0]
  let at = start

  /** Goes on from `at`. The numbers count from there as well, or from the corner. */
  function goOn(command: string, [x, y]: Point, numbers: number[]): Step {
    const from = at
    const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0] = numbers
    switch (command) {
      case 'a':
        at = [x + f, y + g]
        return arc(from, at, a, d === 1, e === 1)
      case 'c':
        at = [x + e, y + f]
        return ['curveTo', x + a, y + b, x + c, y + d, ...at]
      case 'h':
        at = [x + a, from[1]]
        break
      case 'v':
        at = [from[0], y + a]
        break
      default:
        at = [x + a, y + b]
    }
    return ['lineTo', ...at]
  }

  for (const [, letter = '', list = ''] of path.matchAll(COMMAND)) {
    const command = letter.toLowerCase()
    const count = COUNTS[command]
    if (!count) {
      steps.push(['closePath'])
      at = start
      continue
    }
    const numbers = (list.match(NUMBER) ?? []).map(Number)
    for (let first = 0; first < numbers.length; first += count) {
      const step = goOn(command, letter === command ? at : [0, 0], numbers.slice(first, first + count))
      const isNew = command === 'm' && first === 0
      if (isNew) start = at
      steps.push(isNew ? ['moveTo', ...at] : step)
    }
  }
  return steps
}

/** Only circles: both radii are the same in all drawings here. */
function arc(from: Point, to: Point, radius: number, isLong: boolean, isClockwise: boolean): Step {
  const [x, y] = [(to[0] - from[0]) / 2, (to[1] - from[1]) / 2]
  const half = Math.hypot(x, y)
  // A circle that is too small to reach both points grows until it does.
  const away = Math.sqrt(Math.max(0, (radius / half) ** 2 - 1)) * (isLong === isClockwise ? -1 : 1)
  const centre: Point = [from[0] + x - away * y, from[1] + y + away * x]
  const angleOf = (point: Point) => Math.atan2(point[1] - centre[1], point[0] - centre[0])
  return [isClockwise ? 'arc' : 'arcNegative', ...centre, Math.max(radius, half), angleOf(from), angleOf(to)]
}
