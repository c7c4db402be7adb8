// A take as every list shows it: made of its stored record, or of a recording that never became one.

import type { HistoryRecord, RescueReason, RescueRecordSummary } from '../../main/ipc/schemas'
import { countWords } from '../../shared/credits/balance'

export interface SpeechHistoryItem extends Omit<HistoryRecord, 'userId'> {
  sessionId: string | null
  /** Whether the text can still be recovered from a recording. */
  rescuePending: boolean
  rescueReason: RescueReason | null
  rescueDurationSeconds: number | null
  created: string
  updatedAt: string
  /** The take's own result, and the style that it was written in. */
  processedText: string | null
  tone: string | null
  toneLabel: string | null
}

export function toneNameToLabel(name: string | null | undefined): string | null {
  const label = name?.trim()
  if (!label) return null
  return ['auto', 'local', '__auto__'].includes(label.toLowerCase()) ? 'Auto' : label
}

const notPending = { rescuePending: false, rescueReason: null, rescueDurationSeconds: null }

export function toSpeechHistoryItem({ userId: _, ...record }: HistoryRecord): SpeechHistoryItem {
  const [own] = record.processedTexts
  const tone = own?.toneName ?? null
  return {
    ...record,
    ...notPending,
    sessionId: null,
    created: record.createdAt,
    updatedAt: record.createdAt,
    processedText: own?.processedText ?? null,
    tone,
    toneLabel: toneNameToLabel(tone) ?? tone,
  }
}

export function rescueRecordToItem(recording: RescueRecordSummary, uid: string): SpeechHistoryItem {
  return {
    uid,
    sessionId: null,
    rescuePending: true,
    rescueReason: recording.reason,
    rescueDurationSeconds: recording.durationSeconds,
    created: recording.createdAt,
    createdAt: recording.createdAt,
    updatedAt: recording.updatedAt,
    sourceType: 'transcript',
    rawTranscript: '',
    rawWordCount: countWords(recording.transcriptSnapshot),
    processedText: null,
    processedWordCount: 0,
    processedTexts: [],
    durationSeconds: 0,
    rawWPM: 0,
    processedWPM: 0,
    appName: 'Transcription recovery',
    packageId: '',
    platform: '',
    tone: null,
    toneLabel: null,
    synced: false,
  }
}

/** Whether a style has made something of the words, and does not only repeat them. */
export function carriesNewText(
  { toneName, processedText }: SpeechHistoryItem['processedTexts'][number],
  said: string,
): boolean {
  const text = processedText.trim()
  const label = (toneNameToLabel(toneName) ?? toneName).trim().toLowerCase()
  return text !== '' && label !== 'original' && text !== said.trim()
}

export const hasMeaningfulProcessedVariant = ({
  rawTranscript,
  processedTexts,
}: Pick<SpeechHistoryItem, 'rawTranscript' | 'processedTexts'>): boolean =>
  processedTexts.some((variant) => carriesNewText(variant, rawTranscript))

export const takeUidOf = ({ transcriptionUid, id }: RescueRecordSummary): string =>
  transcriptionUid?.trim() || id

/**
 * Whether a recording may hold more words than its take has: the speech service never said that it had heard all of
 * it.
 */
export const mayHoldMore = ({ reason }: { reason: RescueReason | null }): boolean =>
  reason === 'unexpected_socket_close'

export const sortByCreatedDesc = (items: SpeechHistoryItem[]): SpeechHistoryItem[] =>
  [...items].sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt))

export function dedupeByUid(items: SpeechHistoryItem[]): SpeechHistoryItem[] {
  const seen = new Set<string>()
  return items.filter(({ uid }) => !seen.has(uid) && seen.add(uid))
}
