// Recordings of takes that never became text. The core keeps them, encrypted; these are the window's ways to them.

import type { RescueReason, RescueRecordSummary, RescueSttSource } from '../../../main/ipc/schemas'
import { float32ToInt16, type SonioxRescueRecording, toRescueRecord } from './recording'

const store = () => window.conveyor.rescueStore

interface RescueSaveOptions {
  audio: Float32Array
  reason: RescueReason
  sttSource?: RescueSttSource
  transcriptionUid?: string | null
  transcriptSnapshot?: string | null
}

/** Gives the recording as it was kept; null when there was nothing to keep: no sound, or only silence. */
export async function saveSonioxRescueRecording({
  audio,
  reason,
  sttSource,
  transcriptionUid,
  transcriptSnapshot,
}: RescueSaveOptions): Promise<SonioxRescueRecording | null> {
  if (!(audio instanceof Float32Array) || audio.length === 0) return null
  const samples = float32ToInt16(audio)
  const summary = await store().save({
    audio: samples,
    reason,
    sttSource,
    transcriptionUid: transcriptionUid?.trim() || null,
    transcriptSnapshot: transcriptSnapshot ?? null,
  })
  return summary ? toRescueRecord(summary, samples) : null
}

export const listSonioxRescueRecordingSummaries = async (): Promise<RescueRecordSummary[]> =>
  (await store().list()) ?? []

/** Finds the newest recording by its own id or by that of its take. */
export async function getSonioxRescueRecordingByTranscriptionUid(
  uid: string,
): Promise<SonioxRescueRecording | null> {
  const key = uid.trim()
  const record = key ? await store().get({ key }) : null
  return record ? toRescueRecord(record, record.audio) : null
}

export async function deleteSonioxRescueRecordingByTranscriptionUid(uid: string): Promise<void> {
  const key = uid.trim()
  if (key) await store().remove({ key })
}

export const purgeSilentSonioxRescueRecordings = async (): Promise<number> =>
  (await store().purgeSilent()) ?? 0
