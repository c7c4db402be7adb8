import { execFile } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { HEIGHT, type Scene, WIDTH } from './scenes/scene'
import { svg } from './svg'

const execute = promisify(execFile)
/** Options are written as one text; a file's path stands alone. */
const run = (program: string, ...parts: (string | string[])[]) =>
  execute(
    program,
    parts.flatMap((part) => (typeof part === 'string' ? part.split(' ') : part)),
  )

// More than twice the size at which pages show it: a browser then smooths the hard edge that a GIF has.
const SIZE = '-w 640 -h 480'
const FRAME_CENTISECONDS = 6
const COLOURS = 64
const PNG = '-strip -define png:compression-level=9'
/** Then they rest: what moves beside a text for good keeps the processor busy, and the eye. */
const PLAYS = 2

interface Frame {
  drawing: string
  centiseconds: number
}

/** A moment in which nothing moves is one frame that stays. */
function framesOf({ seconds, opens, stays = 0, draw }: Scene): Frame[] {
  if (draw(0) !== draw(seconds)) throw new Error('It does not end where it begins.')
  const frames: Frame[] = []
  const count = Math.round((seconds * 100) / FRAME_CENTISECONDS)
  for (let index = 0; index < count; index++) {
    const drawing = draw((opens + (index * seconds) / count) % seconds)
    const last = frames.at(-1)
    if (last?.drawing === drawing) last.centiseconds += FRAME_CENTISECONDS
    else frames.push({ drawing, centiseconds: FRAME_CENTISECONDS })
  }
  const opening = frames[0]!
  // What has played stays at its last frame.
  if (frames.at(-1)!.drawing !== opening.drawing)
    frames.push({ drawing: opening.drawing, centiseconds: FRAME_CENTISECONDS })
  opening.centiseconds += stays * 100
  return frames
}

async function inParallel(count: number, work: (index: number) => Promise<void>): Promise<void> {
  let next = 0
  const worker = async () => {
    while (next < count) await work(next++)
  }
  await Promise.all(Array.from({ length: availableParallelism() }, worker))
}

export async function writeGif(scene: Scene, file: string): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'pictures-'))
  const path = (index: number, type: string) => [join(folder, `${String(index).padStart(4, '0')}.${type}`)]
  const palette = [join(folder, 'palette.png')]
  try {
    const frames = framesOf(scene)
    await inParallel(frames.length, async (index) => {
      writeFileSync(path(index, 'svg')[0]!, svg(WIDTH, HEIGHT, frames[index]!.drawing))
      await run('rsvg-convert', SIZE, path(index, 'svg'), '-o', path(index, 'png'))
    })

    // The first frame by itself: a page shows it once the picture has played, and to people who want nothing to move.
    await run('convert', path(0, 'png'), PNG, [file.replace(/gif$/, 'png')])

    // One palette for all frames, so that no colour flickers: every colour that was painted with, and what lies
    // between them where they meet.
    const painted = new Set(frames.flatMap(({ drawing }) => drawing.match(/#[0-9A-F]{6}\b/g) ?? []))
    const sample = frames.flatMap((_, index) => (index % 5 === 0 ? path(index, 'png') : []))
    const between = [
      '(',
      ...sample,
      ...`-alpha off -append +dither -colors ${COLOURS - painted.size}`.split(' '),
    ]
    const swatches = [...painted].map((colour) => `xc:${colour}`)
    await run('convert', between, '-unique-colors )', swatches, '+append -unique-colors', palette)

    await inParallel(frames.length, async (index) => {
      const png = path(index, 'png')
      const colours = ['(', ...png, '-alpha', 'off', '+dither', '-remap', ...palette, ')']
      // A pixel of the edge is either there, in its own colour, or not: nothing of a background sticks to it.
      const outline = ['(', ...png, '-alpha', 'extract', '-threshold', '50%', ')']
      await run('convert', colours, outline, '-compose CopyOpacity -composite', path(index, 'gif'))
    })
    const timed = frames.flatMap(({ centiseconds }, index) => [`-d${centiseconds}`, ...path(index, 'gif')])
    const options = `-O3 --no-warnings --loopcount=${PLAYS - 1} --disposal=background`
    await run('gifsicle', options, timed, '-o', [file])
  } finally {
    rmSync(folder, { recursive: true })
  }
}
