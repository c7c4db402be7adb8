import { type HistoryRecord, historySchema } from '../../ipc/schemas/history'
import type { HistoryCrypto } from './crypto'

export interface HistoryRow {
  uid: string
  user_id: string
  source_type: string
  history_type: string | null
  raw_transcript: string
  raw_word_count: number
  raw_wpm: number
  processed_word_count: number
  processed_wpm: number
  app_name: string
  package_id: string
  platform: string
  duration_seconds: number
  processed_texts_json: string
  voice_command_raw: string | null
  voice_command_name: string | null
  created_at: string
  synced: number
}

function parseJsonArray<T>(text: string, fallback: T[]): T[] {
  try {
    const value = JSON.parse(text)
    return Array.isArray(value) ? value : fallback
  } catch {
    return fallback
  }
}

/** Null for a row that can't be read: encrypted with a key that is gone, or not in the form of a record. */
export function historyFromRow(row: HistoryRow, crypto: HistoryCrypto): HistoryRecord | null {
  const rawTranscript = crypto.reveal(row.raw_transcript)
  const processedTexts = crypto.reveal(row.processed_texts_json)
  if (rawTranscript === null || processedTexts === null) return null

  const record = historySchema.safeParse({
    uid: row.uid,
    userId: row.user_id,
    sourceType: row.source_type,
    ...(row.history_type !== null && { type: row.history_type }),
    rawTranscript,
    rawWordCount: row.raw_word_count,
    rawWPM: row.raw_wpm,
    processedWordCount: row.processed_word_count,
    processedWPM: row.processed_wpm,
    appName: row.app_name,
    packageId: row.package_id,
    platform: row.platform,
    durationSeconds: row.duration_seconds,
    processedTexts: parseJsonArray(processedTexts, []),
    voiceCommandRaw: crypto.reveal(row.voice_command_raw),
    voiceCommandName: crypto.reveal(row.voice_command_name),
    createdAt: row.created_at,
    synced: row.synced === 1,
  })
  return record.success ? record.data : null
}

export function historyToRow(record: HistoryRecord, crypto: HistoryCrypto) {
  return {
    uid: record.uid,
    user_id: record.userId,
    source_type: record.sourceType,
    history_type: record.type ?? null,
    raw_transcript: crypto.protect(record.rawTranscript),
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
    processed_texts_json: crypto.protect(JSON.stringify(record.processedTexts)),
    voice_command_raw: crypto.protect(record.voiceCommandRaw ?? null),
    voice_command_name: crypto.protect(record.voiceCommandName ?? null),
    created_at: record.createdAt,
    synced: record.synced ? 1 : 0,
  }
}
