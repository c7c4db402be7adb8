import * as z from 'zod'
import { DICTATION_CHANNELS as channels } from '../channels'
import { command, noArgs, nothing } from './channel'

/** The speech-to-text key is cached for this user, so that a second account never reuses it. */
const userUid = z.string().max(128).nullish()

const DictationStartOptionsSchema = z.object({
  model: z.string().max(100).optional(),
  language: z.string().max(40).optional(),
  /** Accepted, without effect: only the microphone is captured. */
  includeSystemAudio: z.boolean().optional(),
  deviceLabel: z.string().max(256).nullish(),
  userUid,
})
export type DictationStartOptions = z.output<typeof DictationStartOptionsSchema>

const DictationPrepareOptionsSchema = z.object({ userUid })

/** 16 kHz, one channel. */
const CapturedAudioSchema = z.instanceof(Int16Array)
const DictationCapturedAudioSchema = z.object({ audio: CapturedAudioSchema })

const DictationStopResultSchema = z.object({
  text: z.string(),
  /** The speech service never confirmed the end of the take. */
  incomplete: z.boolean(),
  audio: CapturedAudioSchema,
})
export type DictationStopResult = z.output<typeof DictationStopResultSchema>

const QuotaExceededSchema = z.object({
  used: z.number(),
  limit: z.number(),
  plan: z.string(),
  message: z.string().optional(),
  resetsAt: z.string().nullish(),
})

const DictationStateSchema = z.object({
  status: z.enum(['idle', 'starting', 'recording', 'stopping', 'error']),
  error: z.string().nullable(),
  quotaError: QuotaExceededSchema.nullable(),
  transcriptFinal: z.string(),
  transcriptInterim: z.string(),
  transcriptCombined: z.string(),
  /** 0 to 1. */
  audioLevel: z.number(),
  /** The meter's bars, each 0.02 to 1. */
  audioSamples: z.array(z.number()),
  /** Epoch milliseconds of the last audio as loud as speech; 0 when there was none. */
  lastVoiceAt: z.number(),
  /** Set when a take died while recording with audio worth keeping. */
  rescue: z
    .object({ reason: z.enum(['frontend_error', 'unexpected_socket_close']), transcriptSnapshot: z.string() })
    .nullable(),
})
export type DictationState = z.output<typeof DictationStateSchema>
export type DictationStatePatch = Partial<DictationState>

export const dictationIpcSchema = {
  [channels.START]: { args: z.tuple([DictationStartOptionsSchema.optional()]), return: nothing },
  [channels.STOP]: { args: noArgs, return: DictationStopResultSchema },
  [channels.CANCEL]: command,
  [channels.RESET]: command,
  [channels.PREPARE]: { args: z.tuple([DictationPrepareOptionsSchema.optional()]), return: nothing },
  [channels.GET_CAPTURED_AUDIO]: { args: noArgs, return: DictationCapturedAudioSchema },
  [channels.RELEASE_CAPTURED_AUDIO]: command,
}
