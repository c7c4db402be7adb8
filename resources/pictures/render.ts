// Draws the application's pictures into resources/icons: `npm run pictures`, or with the names of single files.
// Needs rsvg-convert, ImageMagick and gifsicle (on Debian: librsvg2-bin imagemagick gifsicle) and the Inter font.

import { execFile } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { promisify } from 'node:util'
import { animations } from './animations'
import { HEIGHT, type Scene, WIDTH } from './scenes/scene'
import { stills } from './stills'

const run = promisify(execFile)
const icons = join(import.meta.dirname, '../icons')

// Twice the size at which the pages show them: browsers then smooth the hard edge that a GIF has.
const PIXELS = { width: 640, height: 480 }
const FRAME_CENTISECONDS = 6
const COLOURS = 64

const svg = (width: number, height: number, drawing: string, size = '') =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}"${size}>${drawing}</svg>\n`

interface Frame {
  drawing: string
  centiseconds: number
}

/** A moment in which nothing moves is one frame that stays. */
function framesOf({ seconds, draw }: Scene): Frame[] {
  const frames: Frame[] = []
  const count = Math.round((seconds * 100) / FRAME_CENTISECONDS)
  for (let index = 0; index < count; index++) {
    const drawing = draw((index * seconds) / count)
    const last = frames.at(-1)
    if (last?.drawing === drawing) last.centiseconds += FRAME_CENTISECONDS
    else frames.push({ drawing, centiseconds: FRAME_CENTISECONDS })
  }
  return frames
}

async function inParallel<T>(items: T[], work: (item: T, index: number) => Promise<void>): Promise<void> {
  let next = 0
  const worker = async () => {
    while (next < items.length) {
      const index = next++
      await work(items[index]!, index)
    }
  }
  await Promise.all(Array.from({ length: availableParallelism() }, worker))
}

async function animate(scene: Scene, file: string): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'pictures-'))
  const path = (index: number, type: string) => join(folder, `${String(index).padStart(4, '0')}.${type}`)
  try {
    const frames = framesOf(scene)
    await inParallel(frames, async ({ drawing }, index) => {
      writeFileSync(path(index, 'svg'), svg(WIDTH, HEIGHT, drawing))
      const size = ['-w', `${PIXELS.width}`, '-h', `${PIXELS.height}`]
      await run('rsvg-convert', [...size, path(index, 'svg'), '-o', path(index, 'png')])
    })
    // One palette for all frames, so that no colour flickers.
    const palette = join(folder, 'palette.png')
    const sample = frames.map((_, index) => path(index, 'png')).filter((_, index) => index % 5 === 0)
    await run('convert', [
      ...sample,
      '-alpha',
      'off',
      '-append',
      '+dither',
      '-colors',
      `${COLOURS}`,
      '-unique-colors',
      palette,
    ])
    await inParallel(frames, async (_, index) => {
      const png = path(index, 'png')
      const colours = ['(', png, '-alpha', 'off', '+dither', '-remap', palette, ')']
      // A pixel of the edge is either there, in its own colour, or not: nothing of a background sticks to it.
      const outline = [
        '(',
        png,
        '-alpha',
        'extract',
        '-threshold',
        '50%',
        ')',
        '-compose',
        'CopyOpacity',
        '-composite',
      ]
      await run('convert', [...colours, ...outline, path(index, 'gif')])
    })
    const timed = frames.flatMap(({ centiseconds }, index) => [`-d${centiseconds}`, path(index, 'gif')])
    await run('gifsicle', [
      '-O3',
      '--no-warnings',
      '--loopcount=forever',
      '--disposal=background',
      ...timed,
      '-o',
      file,
    ])
  } finally {
    rmSync(folder, { recursive: true })
  }
}

const wanted = process.argv.slice(2)
const isWanted = (name: string) => wanted.length === 0 || wanted.some((part) => name.includes(part))
const place = (name: string) => {
  const file = join(icons, name)
  mkdirSync(dirname(file), { recursive: true })
  return file
}

for (const [name, { width, height, drawing }] of Object.entries(stills)) {
  if (isWanted(name))
    writeFileSync(place(name), svg(width, height, drawing, ` width="${width}" height="${height}"`))
}
for (const [name, scene] of Object.entries(animations)) {
  if (!isWanted(name)) continue
  await animate(scene, place(name))
  console.log(`${name}: ${Math.round(statSync(place(name)).size / 1000)} kB`)
}
