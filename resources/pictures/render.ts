// Draws the application's pictures into resources/icons: `npm run pictures`, or with parts of their names.

import { execFileSync } from 'node:child_process'
import { mkdirSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { animations } from './animations'
import { writeGif } from './gif'
import { glyphs } from './stills/glyphs'
import { portraits } from './stills/portraits'
import { svg } from './svg'

/**
 * Measured in bytes against the finished GIF. A heavier one is still kept; just its log line gets
 * the remark, and exactly 400,000 bytes pass without it.
 */
const HEAVY = 400_000

/** The tools that moving pictures are made with, and the Debian packages that bring them. */
const TOOLS = { 'rsvg-convert': 'librsvg2-bin', convert: 'imagemagick', gifsicle: 'gifsicle' }

const wanted = process.argv.slice(2)
/**
 * One matching part is enough, anywhere in the name, so `monkey` picks each picture with that word
 * in it.
 */
const isWanted = ([name]: [string, unknown]) =>
  wanted.length === 0 || wanted.some((part) => name.includes(part))

/**
 * `command -v` belongs to the shell, hence `sh`. It fails for an unknown tool, execFileSync
 * throws, and the catch turns that into the package to install.
 */
const missingPackages = () =>
  Object.entries(TOOLS).flatMap(([tool, packageName]) => {
    try {
      execFileSync('sh', ['-c', `command -v ${tool}`], { stdio: 'ignore' })
      return []
    } catch {
      return [packageName]
    }
  })

function place(name: string): string {
  const file = join(import.meta.dirname, '../icons', name)
  mkdirSync(dirname(file), { recursive: true })
  return file
}

// Written before the tools are checked, so the still pictures come out even when the run ends with
// exit code 1 below.
for (const [name, { width, height, drawing }] of Object.entries({ ...portraits, ...glyphs }).filter(isWanted))
  writeFileSync(place(name), svg(width, height, drawing))

const moving = Object.entries(animations).filter(isWanted)
/**
 * A run that asks for stills alone needs none of the tools.
 */
const missing = moving.length > 0 ? missingPackages() : []
if (missing.length > 0) {
  console.error(`Moving pictures need tools that are missing here. Install them with:\n`)
  console.error(`  sudo apt-get install ${missing.join(' ')}`)
  process.exit(1)
}
for (const [name, scene] of moving) {
  await writeGif(scene, place(name))
  const { size } = statSync(place(name))
  console.log(`${name}: ${Math.round(size / 1000)} kB${size > HEAVY ? ', too much for a page' : ''}`)
}
