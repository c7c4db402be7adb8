// The file of the database: how it is opened, read where it takes no writes, and replaced when it is damaged.

import {
  closeSync,
  existsSync,
  fsyncSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { Database } from 'better-sqlite3'
import SqliteDatabase from '../../shared/sqlite'
import { type Salvaged, salvage } from './salvage'
import { createSchema, markAsWiped } from './schema'

const DAMAGED = '.damaged-'

/** SQLite's log and what its connections share lie beside the file. */
const PARTS = ['', '-wal', '-shm']

/** SQLite gives the files that it lays beside it the same rights. */
const createPrivateFile = (path: string) => writeFileSync(path, '', { mode: 0o600 })

function flush(path: string): void {
  const file = openSync(path, 'r+')
  fsyncSync(file)
  closeSync(file)
}

export function openFile(path: string): Database {
  const isNew = !existsSync(path)
  if (isNew) createPrivateFile(path)
  const opening = new SqliteDatabase(path, { timeout: 5000 })
  try {
    // Locking it once for good would save 3 µs with each take, but keep out whatever makes copies of it meanwhile.
    opening.exec(`
      PRAGMA journal_mode = WAL;
      PRAGMA synchronous = NORMAL;
      PRAGMA foreign_keys = ON;
      PRAGMA temp_store = MEMORY;
      PRAGMA secure_delete = ON;
      PRAGMA wal_autocheckpoint = 250;
    `)
    createSchema(opening)
    if (isNew) markAsWiped(opening)
    return opening
  } catch (error) {
    opening.close()
    throw error
  }
}

/** All that is in the file, in memory: for one that takes no writes. */
export function openCopy(path: string): Database {
  const file = readWithLog(path)
  // There is no log in memory: the file must not ask for one.
  if (file.length > 0) file.fill(1, 18, 20)
  const copy = new SqliteDatabase(file)
  createSchema(copy)
  copy.pragma('query_only = ON')
  return copy
}

/** After a crash the latest takes stand in the log alone, and without them the rest may make no sense. */
function readWithLog(path: string): Buffer {
  const file = new SqliteDatabase(path)
  try {
    // Nobody else reads along, so that no further file is needed.
    file.pragma('locking_mode = EXCLUSIVE')
    return file.serialize()
  } catch {
    return readFileSync(path)
  } finally {
    file.close()
  }
}

/**
 * Puts a new file with all readable takes in the place of a damaged one. That one stays beside it if some were lost, so
 * that more can be rescued by hand. Otherwise it goes: it would keep what is deleted from now on.
 */
export function replaceDamagedFile(path: string): Salvaged {
  const fresh = `${path}.new`
  removeFile(fresh)
  createPrivateFile(fresh)
  const salvaged = salvage(path, fresh)
  flush(fresh)
  const aside = `${path}${DAMAGED}${Date.now()}`
  for (const part of PARTS) if (existsSync(path + part)) renameSync(path + part, aside + part)
  renameSync(fresh, path)
  if (salvaged.lost === 0) removeFile(aside)
  return salvaged
}

/** Removes the damaged files that were put aside: they still hold what was deleted since. */
export function removeDamagedFiles(path: string): void {
  const folder = dirname(path)
  for (const name of readdirSync(folder))
    if (name.startsWith(basename(path) + DAMAGED)) rmSync(join(folder, name), { force: true })
}

export function removeFile(path: string): void {
  for (const part of PARTS) rmSync(path + part, { force: true })
}
