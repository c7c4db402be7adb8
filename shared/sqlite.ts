import { createRequire } from 'node:module'
import type Sqlite from 'better-sqlite3'

/** The newest release needs Node 22, and the one before it can bring a newer Node down. */
export const sqliteRelease =
  Number.parseInt(process.versions.node, 10) < 22 ? 'better-sqlite3' : 'better-sqlite3-13'

/** The database library, in the release for this Node. */
const SqliteDatabase: typeof Sqlite = createRequire(import.meta.url)(sqliteRelease)
export default SqliteDatabase
