/*
 * Converts a recording between its three forms: float samples, 16-bit samples and a WAV blob.
 * Saving goes from floats to 16-bit samples, and `toRescueRecord` wraps those in a blob for the
 * window. Trying again or checking for silence goes the other way, through `wavBlobToPcm`.
 */
import type { RescueReason, RescueRecordSummary, RescueSttSource } from '../../../main/ipc/schemas'
import { int16ToFloat32, isSilent, pcmBufferToInt16 } from '../../../shared/speech/samples'
import { encodePcm16Wav, WAV_HEADER_BYTES } from '../../../shared/speech/wav'

const MIME_TYPE = 'audio/wav'

/** The sound of a take that never became text, kept to be tried again. */
export interface SonioxRescueRecording {
  id: string
  transcriptionUid: string | null
  createdAt: string
  updatedAt: string
  reason: RescueReason
  sttSource: RescueSttSource
  mimeType: typeof MIME_TYPE
  sampleRate: number
  transcriptSnapshot: string
  /** A WAV file: one channel of 16-bit samples. */
  audioBlob: Blob
}

/**
 * The two halves scale differently because 16 bits reach from -32768 to 32767: -1 gives -32768, 1
 * gives 32767 and 0.5 gives 16383.
 */
export const float32ToInt16 = (samples: Float32Array): Int16Array<ArrayBuffer> =>
  Int16Array.from(samples, (sample) => {
    // Without the limit a sample of 2 would become 65534, which wraps round to -2 in 16 bits.
    const level = Math.max(-1, Math.min(1, sample))
    return Math.trunc(level * (level < 0 ? 32_768 : 32_767))
  })

export const pcmToWavBlob = (samples: Int16Array, sampleRate: number): Blob =>
  new Blob([encodePcm16Wav(samples, sampleRate)], { type: MIME_TYPE })

export async function wavBlobToPcm(wav: Blob): Promise<Int16Array<ArrayBuffer>> {
  const bytes = new Uint8Array(await wav.arrayBuffer())
  // The header is cut off by its fixed length and not parsed, so the blob must have the layout
  // that `pcmToWavBlob` writes.
  return pcmBufferToInt16(bytes.subarray(WAV_HEADER_BYTES))
}

export const decodeRescueRecordingToFloat32 = async ({
  audioBlob,
}: Pick<SonioxRescueRecording, 'audioBlob'>): Promise<Float32Array<ArrayBuffer>> =>
  int16ToFloat32(await wavBlobToPcm(audioBlob))

export function toRescueRecord(summary: RescueRecordSummary, audio: Int16Array): SonioxRescueRecording {
  const { id, transcriptionUid, createdAt, updatedAt, reason, sttSource, sampleRate, transcriptSnapshot } =
    summary
  return {
    id,
    transcriptionUid,
    createdAt,
    updatedAt,
    reason,
    sttSource,
    mimeType: MIME_TYPE,
    sampleRate,
    transcriptSnapshot,
    audioBlob: pcmToWavBlob(audio, sampleRate),
  }
}

export async function isSonioxRescueRecordingSilent(
  recording: Pick<SonioxRescueRecording, 'audioBlob'>,
): Promise<boolean> {
  return isSilent(await wavBlobToPcm(recording.audioBlob))
}
