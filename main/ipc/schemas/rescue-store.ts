import * as z from 'zod'
import { RESCUE_STORE_CHANNELS as channels } from '../channels'
import { command, noArgs, nothing } from './channel'

/** Samples a second of every rescue recording (16 bit, one channel). */
export const RESCUE_SAMPLE_RATE = 16000
const MAX_SAMPLES = 4 * 60 * 60 * RESCUE_SAMPLE_RATE

const RescueReasonSchema = z.enum([
  'frontend_error',
  'empty_transcript',
  'session_backup',
  'missing_backend_uid',
  'unexpected_socket_close',
])
export type RescueReason = z.output<typeof RescueReasonSchema>

/** What transcribes the recording again: the cloud service, or speech on the device. */
const RescueSttSourceSchema = z.enum(['soniox', 'local'])
export type RescueSttSource = z.output<typeof RescueSttSourceSchema>

const RescueAudioSchema = z
  .instanceof(Int16Array)
  .refine((samples) => samples.length <= MAX_SAMPLES, 'rescue audio too long')

/** A recording's id or its take's transcription uid. */
const RecordKeySchema = z.string().min(1).max(200)

const transcriptSnapshot = z.string().max(200_000)

const RescueRecordSummarySchema = z.object({
  id: z.string(),
  transcriptionUid: z.string().nullable(),
  createdAt: z.string(),
  /** When it was last stored; lists are ordered by it. */
  updatedAt: z.string(),
  reason: RescueReasonSchema,
  sttSource: RescueSttSourceSchema,
  mimeType: z.literal('audio/wav'),
  sampleRate: z.number(),
  /** The text that the take had when it was kept. */
  transcriptSnapshot: z.string(),
  /** As a WAV file. */
  audioSizeBytes: z.number(),
  durationSeconds: z.number(),
})
export type RescueRecordSummary = z.output<typeof RescueRecordSummarySchema>

const RescueRecordWithAudioSchema = RescueRecordSummarySchema.extend({ audio: RescueAudioSchema })
export type RescueRecordWithAudio = z.output<typeof RescueRecordWithAudioSchema>

const RescueSaveInputSchema = z.object({
  audio: RescueAudioSchema,
  reason: RescueReasonSchema,
  sttSource: RescueSttSourceSchema.optional(),
  transcriptionUid: RecordKeySchema.nullish(),
  transcriptSnapshot: transcriptSnapshot.nullish(),
})
export type RescueSaveInput = z.output<typeof RescueSaveInputSchema>

const RescueKeyInputSchema = z.object({ key: RecordKeySchema })

/** A row of the store that earlier versions kept in the window, handed over once. */
const RescueImportInputSchema = z.object({
  id: RecordKeySchema,
  transcriptionUid: RecordKeySchema.nullable(),
  createdAt: z.string().max(64),
  updatedAt: z.string().max(64),
  reason: RescueReasonSchema,
  sttSource: RescueSttSourceSchema,
  sampleRate: z.int().positive(),
  transcriptSnapshot,
  audio: RescueAudioSchema,
})
export type RescueImportInput = z.output<typeof RescueImportInputSchema>

/** `stored` only when the row lies on disk; else the window keeps its copy. */
const RescueImportResultSchema = z.object({ stored: z.boolean() })
export type RescueImportResult = z.output<typeof RescueImportResultSchema>

export const rescueStoreIpcSchema = {
  [channels.SAVE]: { args: z.tuple([RescueSaveInputSchema]), return: RescueRecordSummarySchema.nullable() },
  [channels.LIST]: { args: noArgs, return: z.array(RescueRecordSummarySchema) },
  [channels.GET]: { args: z.tuple([RescueKeyInputSchema]), return: RescueRecordWithAudioSchema.nullable() },
  [channels.DELETE]: { args: z.tuple([RescueKeyInputSchema]), return: nothing },
  [channels.CLEAR]: command,
  [channels.PURGE_LEGACY_INDEXEDDB]: command,
  [channels.PURGE_SILENT]: { args: noArgs, return: z.number() },
  [channels.IMPORT]: { args: z.tuple([RescueImportInputSchema]), return: RescueImportResultSchema },
}
