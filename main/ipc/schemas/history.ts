import * as z from 'zod'

/** Owner of the takes saved while nobody is signed in. */
export const SPEECH_HISTORY_LOCAL_USER_ID = 'local'

/** "selected_text": a selection in another app that was restyled without speech. */
const historySourceTypeSchema = z.enum(['transcript', 'selected_text'])

const historyTypeSchema = z.enum(['dictate', 'voice_command', 'polish'])
export type HistoryType = z.output<typeof historyTypeSchema>

/** One styled version of a take. */
const processedTextSchema = z.object({
  toneName: z.string(),
  processedText: z.string(),
  appLabel: z.string(),
  createdAt: z.string(),
})
export type ProcessedText = z.output<typeof processedTextSchema>

/** One take. */
export const historySchema = z.object({
  /** The backend's transcription uid, or a local id for takes that the backend did not number. */
  uid: z.string().min(1),
  userId: z.string().min(1),
  sourceType: historySourceTypeSchema,
  /** Takes older than the kind have none. */
  type: historyTypeSchema.optional(),
  rawTranscript: z.string(),
  rawWordCount: z.number(),
  rawWPM: z.number(),
  /** Words of the latest styled version. */
  processedWordCount: z.number(),
  processedWPM: z.number(),
  appName: z.string(),
  packageId: z.string(),
  platform: z.string(),
  durationSeconds: z.number(),
  /** Oldest first: the take's own result, then those of restyling. */
  processedTexts: z.array(processedTextSchema),
  voiceCommandRaw: z.string().nullish(),
  voiceCommandName: z.string().nullish(),
  createdAt: z.string(),
  /** The backend holds this record. */
  synced: z.boolean(),
})
export type HistoryRecord = z.output<typeof historySchema>
