// Runs every benchmark of this folder, or those that are named.

import { readdirSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { BenchRow } from './row'

const folder = import.meta.dirname
const wanted = process.argv.slice(2)
const unknown = new Set(wanted)

for (const file of readdirSync(folder).sort()) {
  const name = basename(file, '.ts')
  if (!file.endsWith('.ts') || name === 'run' || (wanted.length > 0 && !wanted.includes(name))) continue
  const { run } = (await import(join(folder, file))) as { run?(): Promise<BenchRow[]> }
  if (!run) continue
  unknown.delete(name)
  console.log(`\n${name}`)
  for (const row of await run()) console.log(describe(row))
}
for (const name of unknown) console.error(`No benchmark is called "${name}".`)
process.exit(unknown.size > 0 ? 1 : 0)

function describe({ name, value, bare, ratio, aim }: BenchRow): string {
  const parts = [
    value,
    bare && `bare ${bare}`,
    ratio !== undefined && `ratio ${ratio.toFixed(2)}`,
    aim !== undefined && `aim ${aim}`,
  ]
  return `  ${name.padEnd(52)} ${parts.filter(Boolean).join(' · ')}`
}
