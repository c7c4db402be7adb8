// Holds who may use whom: every import from one room of the house into another must stand in the table below.

import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

interface Room {
  /** Rooms that it may import from. */
  uses: string[]
  /** Rooms of which it may know the types, but run nothing: they live in another process. */
  types?: string[]
}

/**
 * A room is a folder or a file, by its longest name here; each folder that a `*` stands for is a room of its own.
 * Tests, and what runs the whole application (`e2e/`, `bench/`), may use anything.
 */
const ROOMS: Record<string, Room> = {
  // What everything stands on.
  shared: { uses: [] },
  gjs: { uses: ['shared'] },

  // The desktop under the core, and the programs that run beside it.
  platform: { uses: ['shared'] },
  'platform/linux': { uses: ['shared', 'platform'] },
  'platform/linux/host': { uses: ['shared', 'gjs', 'platform', 'platform/linux'] },
  'native/*': { uses: ['shared', 'gjs'], types: ['main/desktop', 'main/ipc'] },

  // The core, from its contract with the page up to the order in which it starts.
  'main/ipc': { uses: ['shared'] },
  'main/persistence': { uses: ['shared', 'platform', 'main/ipc'] },
  'main/backend': { uses: ['shared', 'platform', 'main/ipc'] },
  'main/desktop': { uses: ['shared', 'platform', 'main/ipc', 'main/persistence', 'main/backend'] },
  'main/speech': { uses: ['shared', 'platform', 'main/ipc', 'main/persistence', 'main/desktop'] },
  'main/shell': { uses: ['shared', 'platform', 'main/ipc', 'main/backend', 'main/desktop'] },
  'main/dictionary': { uses: ['shared', 'main/ipc', 'main/desktop'], types: ['main/shell'] },
  'main/runtime': {
    uses: [
      'shared',
      'platform',
      'main/ipc',
      'main/persistence',
      'main/backend',
      'main/desktop',
      'main/speech',
    ],
    types: ['main/shell'],
  },
  main: { uses: ['shared', 'platform', 'platform/linux', 'main/*'] },

  // The main window's page. It reaches the core through the bridge alone.
  bridge: { uses: ['shared'], types: ['main/ipc'] },
  'app/storage': { uses: ['shared'] },
  'app/components': { uses: ['shared'] },
  'app/analytics': { uses: ['shared', 'app/storage'] },
  'app/navigation': { uses: ['shared', 'app/storage'] },
  'app/profile': { uses: ['shared', 'app/components', 'app/analytics'] },
  'app/api': {
    uses: ['shared', 'app/storage', 'app/components', 'app/analytics'],
    types: ['bridge', 'main/ipc'],
  },
  'app/tour': {
    uses: ['shared', 'app/storage', 'app/components', 'app/analytics', 'app/navigation', 'app/api'],
  },
  'app/dictation': {
    uses: ['shared', 'app/storage', 'app/components', 'app/analytics', 'app/navigation', 'app/api'],
    types: ['main/ipc'],
  },
  'app/history': {
    uses: ['shared', 'app/storage', 'app/components', 'app/analytics', 'app/api', 'app/dictation'],
    types: ['main/ipc'],
  },
  'app/background': {
    uses: ['shared', 'app/components', 'app/analytics', 'app/api', 'app/dictation', 'app/history'],
    types: ['main/ipc'],
  },
  'app/features/*': {
    uses: [
      'shared',
      'app/storage',
      'app/components',
      'app/analytics',
      'app/navigation',
      'app/profile',
      'app/api',
      'app/tour',
      'app/dictation',
      'app/history',
      'app/background',
    ],
    types: ['main/ipc'],
  },
  app: { uses: ['shared', 'app/*', 'app/features/*'], types: ['main/ipc'] },

  // What stands in for the outside services, and the tools of this project.
  services: { uses: ['shared'] },
  resources: { uses: ['shared'] },
  scripts: { uses: ['shared', 'platform/linux', 'native/speech', 'main/shell', 'e2e'] },
}

const WITHOUT_BORDERS =
  /^[^/]+$|^(e2e|bench)\/|\.(test|fixture)\.tsx?$|\/testing[-\w]*\.ts$|^app\/page-tests\.ts$/
const IMPORT = /^(?:import|export)\s+([^'"]*?\sfrom\s+)?'(\.[^']*)'|\bimport\('(\.[^']*)'\)/gm

const isOfTypes = (clause = ''): boolean =>
  /^type\s/.test(clause) ||
  (/^\{/.test(clause) && !/[{,]\s*(?!type\s)\w/.test(clause.replace(/,?\s*\}.*$/s, '')))

const patternOf = (name: string) => new RegExp(`^${name.replace('*', '[^/]+')}(?=[./]|$)`)
const names = Object.keys(ROOMS).sort((a, b) => b.length - a.length)

/** The room that a file lies in: how the table calls it, and its own name where that has a `*`. */
function roomOf(file: string): { row: string; name: string } {
  for (const row of names) {
    const name = patternOf(row).exec(file)?.[0]
    if (name) return { row, name }
  }
  return { row: '', name: file.split('/')[0]! }
}

const allows = (list: string[] = [], name: string): boolean =>
  list.some((each) => patternOf(each).exec(name)?.[0] === name)

const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard', '*.ts', '*.tsx'], {
  encoding: 'utf8',
})
const complaints: string[] = []
for (const file of files.trim().split('\n')) {
  if (WITHOUT_BORDERS.test(file)) continue
  const from = roomOf(file)
  if (!from.row) {
    complaints.push(`${file} lies in no room of scripts/rooms.ts`)
    continue
  }
  for (const [, clause, named, loadedLater] of read(file).matchAll(IMPORT)) {
    const target = join(dirname(file), named ?? loadedLater ?? '')
    const to = roomOf(target)
    if (to.name === from.name) continue
    const { uses, types } = ROOMS[from.row]!
    if (allows(uses, to.name) || (isOfTypes(clause) && allows(types, to.name))) continue
    complaints.push(
      `${file} may not use ${target}${allows(types, to.name) ? ', only its types' : ''} (scripts/rooms.ts)`,
    )
  }
}
for (const complaint of complaints) console.error(complaint)
if (complaints.length > 0) process.exitCode = 1

/** A file that was just deleted may still be listed. */
function read(file: string): string {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return ''
  }
}
