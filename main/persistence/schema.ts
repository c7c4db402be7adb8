import type { Database } from 'better-sqlite3'
import { createHistoryTotals } from './history/totals'

export const HISTORY_COLUMNS = [
  'uid',
  'user_id',
  'source_type',
  'history_type',
  'raw_transcript',
  'raw_transcript_with_speakers',
  'speaker_turns_json',
  'raw_word_count',
  'raw_wpm',
  'processed_word_count',
  'processed_wpm',
  'app_name',
  'package_id',
  'platform',
  'duration_seconds',
  'processed_texts_json',
  'voice_command_raw',
  'voice_command_name',
  'created_at',
  'synced',
] as const

export const TONE_USAGE_COLUMNS = [
  'key',
  'user_uid',
  'package_id',
  'tone_uid',
  'rank_count',
  'updated_at',
  'last_synced_at',
  'app_package_name',
] as const

export const WIDGET_SELECTION_COLUMNS = [
  'key',
  'user_uid',
  'package_id',
  'selected_tone_uid',
  'updated_at',
] as const

/** The one statement that writes a row of a table: whole, in the place of an earlier one with the same key. */
export const replaceRow = (table: string, columns: readonly string[]) =>
  `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map((name) => `@${name}`).join(', ')})
   ON CONFLICT DO UPDATE SET ${columns.map((name) => `${name} = excluded.${name}`).join(', ')}`

const TABLES = `
CREATE TABLE IF NOT EXISTS history (
  uid TEXT PRIMARY KEY,
  user_id TEXT NOT NULL,
  source_type TEXT NOT NULL,
  history_type TEXT,
  raw_transcript TEXT NOT NULL,
  raw_transcript_with_speakers TEXT,
  speaker_turns_json TEXT NOT NULL DEFAULT '[]',
  raw_word_count REAL NOT NULL,
  raw_wpm REAL NOT NULL,
  processed_word_count REAL NOT NULL,
  processed_wpm REAL NOT NULL,
  app_name TEXT NOT NULL,
  package_id TEXT NOT NULL,
  platform TEXT NOT NULL,
  duration_seconds REAL NOT NULL,
  processed_texts_json TEXT NOT NULL,
  voice_command_raw TEXT,
  voice_command_name TEXT,
  created_at TEXT NOT NULL,
  synced INTEGER NOT NULL DEFAULT 0,
  first_uid TEXT
);

CREATE TABLE IF NOT EXISTS tone_usage (
  key TEXT PRIMARY KEY,
  user_uid TEXT NOT NULL,
  package_id TEXT NOT NULL,
  tone_uid TEXT NOT NULL,
  rank_count REAL NOT NULL,
  updated_at INTEGER NOT NULL,
  last_synced_at INTEGER,
  app_package_name TEXT NOT NULL DEFAULT ''
);

CREATE TABLE IF NOT EXISTS tone_widget_selection (
  key TEXT PRIMARY KEY,
  user_uid TEXT NOT NULL,
  package_id TEXT NOT NULL,
  selected_tone_uid TEXT NOT NULL,
  updated_at INTEGER NOT NULL
);
`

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

/** Columns that earlier databases lack, in the order in which they came. */
const LATER_HISTORY_COLUMNS = ['history_type', 'voice_command_raw', 'voice_command_name', 'first_uid']

/** Text fields of history, all kept encrypted. */
export const PROTECTED_COLUMNS = [
  'raw_transcript',
  'raw_transcript_with_speakers',
  // Like the one above, only the earliest versions filled it.
  'speaker_turns_json',
  'processed_texts_json',
  'voice_command_raw',
  'voice_command_name',
] as const

/** An empty list gives nothing away. */
export const HOLDS_PLAIN_TEXT = PROTECTED_COLUMNS.map(
  (name) => `substr(${name}, 1, 7) NOT IN ('enc:v1:', '[]')`,
).join(' OR ')

// They hold only the rows that still await their upload or their encryption, or have got another uid, so that none of
// them has to be looked for.
// The index that goes was one more to write with every take, and the one of the times alone does its work.
const READ_INDEXES = `
DROP INDEX IF EXISTS history_newest_idx;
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
  connection.exec(READ_INDEXES)
  createHistoryTotals(connection)
}

function migrateHistoryColumns(connection: Database): void {
  const present = connection
    .prepare<[], string>("SELECT name FROM pragma_table_info('history')")
    .pluck()
    .all()
  for (const name of LATER_HISTORY_COLUMNS) {
    if (!present.includes(name)) connection.exec(`ALTER TABLE history ADD COLUMN ${name} TEXT`)
  }
}
