// The table of the history, and how a record lies in it as a row.

import { type HistoryRecord, historySchema } from '../../ipc/schemas/history'
import type { HistoryCrypto } from './crypto'

interface Column {
  /** As SQL declares it. */
  type: string
  /** What people say and write is secret, and lies there encrypted. Some of it only the earliest versions have kept. */
  keeps: 'plain' | 'secret' | 'former secret'
}

/**
 * One line a column: statements, encryption, rescue and what earlier databases lack all follow from it. A new one goes
 * to the end, as it does in the databases that people have, and can't be `NOT NULL` without a default.
 */
export const HISTORY_TABLE = {
  uid: { type: 'TEXT PRIMARY KEY', keeps: 'plain' },
  user_id: { type: 'TEXT NOT NULL', keeps: 'plain' },
  source_type: { type: 'TEXT NOT NULL', keeps: 'plain' },
  history_type: { type: 'TEXT', keeps: 'plain' },
  raw_transcript: { type: 'TEXT NOT NULL', keeps: 'secret' },
  raw_transcript_with_speakers: { type: 'TEXT', keeps: 'former secret' },
  speaker_turns_json: { type: "TEXT NOT NULL DEFAULT '[]'", keeps: 'former secret' },
  raw_word_count: { type: 'REAL NOT NULL', keeps: 'plain' },
  raw_wpm: { type: 'REAL NOT NULL', keeps: 'plain' },
  processed_word_count: { type: 'REAL NOT NULL', keeps: 'plain' },
  processed_wpm: { type: 'REAL NOT NULL', keeps: 'plain' },
  app_name: { type: 'TEXT NOT NULL', keeps: 'plain' },
  package_id: { type: 'TEXT NOT NULL', keeps: 'plain' },
  platform: { type: 'TEXT NOT NULL', keeps: 'plain' },
  duration_seconds: { type: 'REAL NOT NULL', keeps: 'plain' },
  processed_texts_json: { type: 'TEXT NOT NULL', keeps: 'secret' },
  voice_command_raw: { type: 'TEXT', keeps: 'secret' },
  voice_command_name: { type: 'TEXT', keeps: 'secret' },
  created_at: { type: 'TEXT NOT NULL', keeps: 'plain' },
  synced: { type: 'INTEGER NOT NULL DEFAULT 0', keeps: 'plain' },
  first_uid: { type: 'TEXT', keeps: 'plain' },
  sent_at: { type: 'TEXT', keeps: 'plain' },
} satisfies Record<string, Column>

type Table = typeof HISTORY_TABLE
/** What no record knows. It has to stay when the record is written again. */
type OwnColumn = 'first_uid' | 'sent_at'
export type HistoryRow = { [Name in Exclude<keyof Table, OwnColumn>]: string | number | null }

const names = Object.keys(HISTORY_TABLE) as (keyof Table)[]
/** The columns that a record fills. */
export const HISTORY_COLUMNS = names.filter(
  (name): name is keyof HistoryRow => name !== 'first_uid' && name !== 'sent_at',
)
/** The columns in which no plain text may lie. */
export const PROTECTED_COLUMNS = HISTORY_COLUMNS.filter((name) => HISTORY_TABLE[name].keeps !== 'plain')
const SECRET_COLUMNS = HISTORY_COLUMNS.filter((name) => HISTORY_TABLE[name].keeps === 'secret')

/** Changes the row itself. */
function changeSecrets(row: HistoryRow, change: (text: string) => string | null): HistoryRow {
  for (const name of SECRET_COLUMNS) {
    const text = row[name]
    if (typeof text === 'string') row[name] = change(text)
  }
  return row
}

function parseJsonArray(text: string): unknown[] {
  try {
    const value = JSON.parse(text)
    return Array.isArray(value) ? value : []
  } catch {
    return []
  }
}

/** Null for a row that can't be read: encrypted with a key that is gone, or not in the form of a record. */
export function historyFromRow(stored: HistoryRow, crypto: HistoryCrypto): HistoryRecord | null {
  const row = changeSecrets(stored, crypto.reveal)
  const fields: { [Field in keyof Required<HistoryRecord>]: unknown } = {
    uid: row.uid,
    userId: row.user_id,
    sourceType: row.source_type,
    type: row.history_type ?? undefined,
    rawTranscript: row.raw_transcript,
    rawWordCount: row.raw_word_count,
    rawWPM: row.raw_wpm,
    processedWordCount: row.processed_word_count,
    processedWPM: row.processed_wpm,
    appName: row.app_name,
    packageId: row.package_id,
    platform: row.platform,
    durationSeconds: row.duration_seconds,
    processedTexts: row.processed_texts_json === null ? null : parseJsonArray(`${row.processed_texts_json}`),
    voiceCommandRaw: row.voice_command_raw,
    voiceCommandName: row.voice_command_name,
    createdAt: row.created_at,
    synced: row.synced === 1,
  }
  return historySchema.safeParse(fields).data ?? null
}

export function historyToRow(record: HistoryRecord, crypto: HistoryCrypto): HistoryRow {
  const row: HistoryRow = {
    uid: record.uid,
    user_id: record.userId,
    source_type: record.sourceType,
    history_type: record.type ?? null,
    raw_transcript: record.rawTranscript,
    raw_transcript_with_speakers: null,
    speaker_turns_json: '[]',
    raw_word_count: record.rawWordCount,
    raw_wpm: record.rawWPM,
    processed_word_count: record.processedWordCount,
    processed_wpm: record.processedWPM,
    app_name: record.appName,
    package_id: record.packageId,
    platform: record.platform,
    duration_seconds: record.durationSeconds,
    processed_texts_json: JSON.stringify(record.processedTexts),
    voice_command_raw: record.voiceCommandRaw ?? null,
    voice_command_name: record.voiceCommandName ?? null,
    created_at: record.createdAt,
    synced: record.synced ? 1 : 0,
  }
  return changeSecrets(row, crypto.protect)
}
