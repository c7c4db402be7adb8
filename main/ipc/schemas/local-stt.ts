/*
 * Covers the requests for transcription on this computer: choosing a mode and model, loading or
 * deleting a model, transcribing a whole recording, and streaming audio piece by piece. Audio
 * crosses as base64 text inside small payload objects. Model ids are checked against the shared
 * catalogue, both in what a page sends and in the status it gets back. Notification payloads are
 * described here too, but they have no entry in the request table.
 */
import * as z from 'zod'
import { LOCAL_TRANSCRIPTION_MODEL_CATALOG } from '../../../shared/settings/local-models'
import { LOCAL_STT_CHANNELS as channels } from '../channels'
import { command, noArgs, nothing } from './channel'

/** "soniox" is Pro, "macos-speech" Basic; "local" is the older name of Basic. */
export const TranscriptionModeSchema = z.enum(['soniox', 'local', 'macos-speech'])
export type TranscriptionMode = z.output<typeof TranscriptionModeSchema>

/**
 * Derived from the catalogue so that a model added there is accepted here without a second list.
 * Removing an id has the opposite effect: requests that name it fail, and so does a status that
 * still reports it.
 */
const LOCAL_TRANSCRIPTION_MODEL_ID_VALUES = LOCAL_TRANSCRIPTION_MODEL_CATALOG.map(({ id }) => id)

const LocalTranscriptionModelSchema = z.enum(LOCAL_TRANSCRIPTION_MODEL_ID_VALUES)
export type LocalTranscriptionModel = z.output<typeof LocalTranscriptionModelSchema>

const modelPayload = z.object({ model: LocalTranscriptionModelSchema })

const SetModePayloadSchema = z.object({
  mode: TranscriptionModeSchema,
  /** Set when the device is cleared, in the place of what the last user chose. */
  isReset: z.boolean().optional(),
})
/**
 * These three names share one schema object, so a change to `modelPayload` alters selecting,
 * loading and deleting together.
 */
const SetSelectedModelPayloadSchema = modelPayload
const LoadModelPayloadSchema = modelPayload
const DeleteModelPayloadSchema = modelPayload
/** Audio: base64 of little-endian 32-bit float samples, one channel. */
const TranscribePayloadSchema = z.object({
  audioBase64: z.string(),
  language: z.string().nullable().default(null),
})
const TranscribeResultSchema = z.object({ text: z.string() })
const StreamAudioPayloadSchema = z.object({ audioBase64: z.string() })
/**
 * `model` and `loadedModel` are separate and may differ or be null.
 */
const ModelStatusSchema = z.object({
  cached: z.boolean(),
  loaded: z.boolean(),
  mode: TranscriptionModeSchema,
  model: LocalTranscriptionModelSchema.nullable(),
  loadedModel: LocalTranscriptionModelSchema.nullable(),
})
const AnyModelCachedResultSchema = z.object({ cached: z.boolean() })

export type ModelStatus = z.output<typeof ModelStatusSchema>

// Payloads of notifications.
const targetSchema = z.enum(['transcription'])
/**
 * Only the output type is exported, and there `target` is required, because the default fills it
 * in: parsing `{ file: 'a', progress: 40, status: 'progress' }` gives `target: 'transcription'`.
 */
const DownloadProgressSchema = z.object({
  file: z.string(),
  progress: z.number().min(0).max(100),
  status: z.enum(['initiate', 'download', 'progress', 'done', 'ready']),
  target: targetSchema.default('transcription'),
})
const ModelReadySchema = z.object({ target: targetSchema })
const StreamUpdateSchema = z.object({ final: z.string(), interim: z.string(), combined: z.string() })
export type DownloadProgress = z.output<typeof DownloadProgressSchema>
export type ModelReady = z.output<typeof ModelReadySchema>
export type StreamUpdate = z.output<typeof StreamUpdateSchema>

/**
 * A `TRANSCRIBE` call without `language` reaches the handler with null. `STOP_STREAM` must answer
 * with a text, while `CANCEL_STREAM` answers nothing.
 */
export const localTranscriptionIpcSchema = {
  [channels.SET_MODE]: { args: z.tuple([SetModePayloadSchema]), return: nothing },
  [channels.SET_SELECTED_MODEL]: { args: z.tuple([SetSelectedModelPayloadSchema]), return: nothing },
  [channels.LOAD_MODEL]: { args: z.tuple([LoadModelPayloadSchema]), return: nothing },
  [channels.DELETE_MODEL_CACHE]: { args: z.tuple([DeleteModelPayloadSchema]), return: nothing },
  [channels.TRANSCRIBE]: { args: z.tuple([TranscribePayloadSchema]), return: TranscribeResultSchema },
  [channels.START_STREAM]: command,
  [channels.STREAM_AUDIO]: { args: z.tuple([StreamAudioPayloadSchema]), return: nothing },
  [channels.STOP_STREAM]: { args: noArgs, return: TranscribeResultSchema },
  [channels.CANCEL_STREAM]: command,
  [channels.GET_STATUS]: { args: noArgs, return: ModelStatusSchema },
  [channels.ANY_MODEL_CACHED]: { args: noArgs, return: AnyModelCachedResultSchema },
}
