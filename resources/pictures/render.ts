// Draws the application's pictures into resources/icons: `npm run pictures`, or with parts of their names.
// Needs rsvg-convert, ImageMagick and gifsicle (on Debian: librsvg2-bin imagemagick gifsicle) and the Inter font.

import { mkdirSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { animations } from './animations'
import { writeGif } from './gif'
import { glyphs } from './stills/glyphs'
import { portraits } from './stills/portraits'
import { svg } from './svg'

const HEAVY = 400_000

const wanted = process.argv.slice(2)
const isWanted = ([name]: [string, unknown]) =>
  wanted.length === 0 || wanted.some((part) => name.includes(part))

function place(name: string): string {
  const file = join(import.meta.dirname, '../icons', name)
  mkdirSync(dirname(file), { recursive: true })
  return file
}

for (const [name, { width, height, drawing }] of Object.entries({ ...portraits, ...glyphs }).filter(isWanted))
  writeFileSync(place(name), svg(width, height, drawing))

for (const [name, scene] of Object.entries(animations).filter(isWanted)) {
  await writeGif(scene, place(name))
  const { size } = statSync(place(name))
  console.log(`${name}: ${Math.round(size / 1000)} kB${size > HEAVY ? ', too much for a page' : ''}`)
}
