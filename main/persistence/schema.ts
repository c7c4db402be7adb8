import type { Database } from 'better-sqlite3'
import { ENCRYPTED_PREFIX } from './history/crypto'
import { HISTORY_TABLE, PROTECTED_COLUMNS } from './history/rows'
import { createHistoryTotals } from './history/totals'
import type { Prepare } from './prepare'
import { TONE_USAGE_TABLE, WIDGET_SELECTION_TABLE } from './tones/tables'

/** The one way to write a row of a table: whole, in the place of an earlier one with the same key. */
export function createRowWriter<Name extends string>(table: string, columns: readonly Name[]) {
  const sql = `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})
   ON CONFLICT DO UPDATE SET ${columns.map((name) => `${name} = excluded.${name}`).join(', ')}`
  return (prepare: Prepare, row: Record<Name, unknown>): void =>
    void prepare(sql).run(columns.map((name) => row[name]))
}

const declare = (table: string, columns: [name: string, type: string][]) =>
  `CREATE TABLE IF NOT EXISTS ${table} (${columns.map((column) => column.join(' ')).join(', ')});`

const TABLES = [
  declare(
    'history',
    Object.entries(HISTORY_TABLE).map(([name, { type }]) => [name, type]),
  ),
  declare('tone_usage', Object.entries(TONE_USAGE_TABLE)),
  declare('tone_widget_selection', Object.entries(WIDGET_SELECTION_TABLE)),
].join('\n')

const INDEXES = `
CREATE INDEX IF NOT EXISTS history_user_created_at_idx ON history (user_id, created_at DESC);
CREATE INDEX IF NOT EXISTS history_created_at_idx ON history (created_at DESC);
CREATE INDEX IF NOT EXISTS history_app_name_idx ON history (app_name);
CREATE INDEX IF NOT EXISTS tone_usage_user_uid_idx ON tone_usage (user_uid);
CREATE INDEX IF NOT EXISTS tone_usage_package_id_idx ON tone_usage (package_id);
CREATE INDEX IF NOT EXISTS tone_usage_user_package_idx ON tone_usage (user_uid, package_id);
CREATE INDEX IF NOT EXISTS tone_widget_selection_user_uid_idx ON tone_widget_selection (user_uid);
CREATE INDEX IF NOT EXISTS tone_widget_selection_package_id_idx ON tone_widget_selection (package_id);
CREATE UNIQUE INDEX IF NOT EXISTS tone_widget_selection_user_package_idx
  ON tone_widget_selection (user_uid, package_id);

PRAGMA user_version = 1;
`

/** Whether a row has text that isn't encrypted. An empty list gives nothing away. */
export const HOLDS_PLAIN_TEXT = PROTECTED_COLUMNS.map(
  (name) => `substr(${name}, 1, ${ENCRYPTED_PREFIX.length}) NOT IN ('${ENCRYPTED_PREFIX}', '[]')`,
).join(' OR ')

/** They lead to the few rows that await their upload or their encryption, or have got another uid. */
const INDEXES_OF_FEW_ROWS = `
CREATE INDEX IF NOT EXISTS history_unsynced_idx ON history (user_id, created_at DESC) WHERE synced <> 1;
CREATE INDEX IF NOT EXISTS history_first_uid_idx ON history (first_uid) WHERE first_uid IS NOT NULL;
CREATE INDEX IF NOT EXISTS history_plain_idx ON history (uid) WHERE ${HOLDS_PLAIN_TEXT};
`

/** Says of a file that no deleted text is left in its free pages, as the first versions left it there. */
const WIPED = 0x57424452

export const markAsWiped = (connection: Database) => void connection.pragma(`application_id = ${WIPED}`)

export const holdsDeletedText = (connection: Database, name = 'main') =>
  connection.pragma(`${name}.application_id`, { simple: true }) !== WIPED

export const createTables = (connection: Database) => void connection.exec(TABLES)

export function createSchema(connection: Database): void {
  createTables(connection)
  connection.exec(INDEXES)
  migrateHistoryColumns(connection)
  dropOutdatedIndex(connection)
  connection.exec(INDEXES_OF_FEW_ROWS)
  createHistoryTotals(connection)
}

/** Once another column is kept encrypted, the index of the rows that await it has to know that one too. */
function dropOutdatedIndex(connection: Database): void {
  const index = connection
    .prepare<[], string>("SELECT sql FROM sqlite_schema WHERE name = 'history_plain_idx'")
    .pluck()
    .get()
  if (index && !index.includes(HOLDS_PLAIN_TEXT)) connection.exec('DROP INDEX history_plain_idx')
}

/** Adds the columns that a database of an earlier version lacks. */
function migrateHistoryColumns(connection: Database): void {
  const present = connection
    .prepare<[], string>("SELECT name FROM pragma_table_info('history')")
    .pluck()
    .all()
  for (const [name, { type }] of Object.entries(HISTORY_TABLE)) {
    if (!present.includes(name)) connection.exec(`ALTER TABLE history ADD COLUMN ${name} ${type}`)
  }
}
