import { countWords } from '../credits/balance'
import { sanitizeTranscriptText } from '../speech/transcript-text'

/**
 * How far the account's time of a take may be from the one at which it was sent: the backend has half a minute for an
 * answer, and its clock is another one.
 */
export const SAME_MOMENT_MS = 60_000

type SourceType = 'transcript' | 'selected_text'

export interface NewHistoryEntry {
  uid: string
  cleanedTranscript: string
  originalTranscript: string
  /** The style's name. */
  tone: string
  appLabel: string
  sourceType?: SourceType
  type?: 'dictate' | 'voice_command' | 'polish'
  /** The uid of the kept recording that this take replaces. */
  recordingUid?: string
  /** What a voice command was applied to, and the command as it was spoken. */
  voiceCommandRaw?: string
  voiceCommandName?: string
}

export interface HistoryEntryMeta {
  userId: string
  appName: string
  packageId: string
  platform: string
  durationSeconds: number
}

/** Selected text keeps its inner spacing and line breaks. */
export const normalizeHistoryText = (text: string | null | undefined, sourceType: SourceType): string =>
  sourceType === 'selected_text' ? (text ?? '').trim() : sanitizeTranscriptText(text)

export const wordsPerMinute = (words: number, seconds: number): number =>
  seconds > 0 ? Math.round((words / seconds) * 60) : 0

/** The history row of a take, or of a text that was restyled. */
export function buildNewTranscriptionHistoryEntry(
  entry: NewHistoryEntry,
  { userId, appName, packageId, platform, durationSeconds }: HistoryEntryMeta,
  now = new Date(),
) {
  const createdAt = now.toISOString()
  const { uid, tone, appLabel, type, voiceCommandRaw, voiceCommandName, sourceType = 'transcript' } = entry
  const rawTranscript = normalizeHistoryText(entry.originalTranscript, sourceType)
  const processedText = normalizeHistoryText(entry.cleanedTranscript, sourceType)
  const rawWordCount = countWords(rawTranscript)
  const processedWordCount = countWords(processedText)
  return {
    uid,
    userId,
    sourceType,
    type,
    rawTranscript,
    rawWordCount,
    rawWPM: wordsPerMinute(rawWordCount, durationSeconds),
    processedWordCount,
    processedWPM: wordsPerMinute(processedWordCount, durationSeconds),
    appName,
    packageId,
    platform,
    durationSeconds,
    processedTexts: [{ toneName: tone, processedText, appLabel, createdAt }],
    voiceCommandRaw,
    voiceCommandName,
    createdAt,
    synced: false,
  }
}
