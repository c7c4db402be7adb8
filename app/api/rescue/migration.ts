/*
 * Empties the web view's old database in one of two ways: row by row into the core, or all at once
 * together with the core's own recordings. Both jobs are handed to one gate made when the module
 * loads, and the exports are that gate's methods, so every caller shares its state. Calling
 * `migrate` or `wipe` directly would go round that order.
 */
import type { RescueImportInput } from '../../../main/ipc/schemas'
import { DEFAULT_WAV_SAMPLE_RATE } from '../../../shared/speech/wav'
import { notifyHistoryChanged } from '../takes/changes'
import { createRescueStoreGate } from './gate'
import {
  clearLegacyRecordings,
  deleteLegacyRecording,
  legacyRescueDbExists,
  listLegacyRecordings,
} from './legacy-database'
import { type SonioxRescueRecording, wavBlobToPcm } from './recording'

async function toRescueImportInput(row: Partial<SonioxRescueRecording>): Promise<RescueImportInput> {
  return {
    id: row.id!,
    transcriptionUid: row.transcriptionUid?.trim() || null,
    createdAt: row.createdAt!,
    updatedAt: row.updatedAt!,
    reason: row.reason!,
    sttSource: row.sttSource ?? 'soniox',
    sampleRate: row.sampleRate || DEFAULT_WAV_SAMPLE_RATE,
    transcriptSnapshot: row.transcriptSnapshot ?? '',
    audio: await wavBlobToPcm(row.audioBlob!),
  }
}

/** Moves what earlier versions left in the web view to the core. A row is deleted only when the core has it on disk. */
async function migrate(isCancelled: () => boolean): Promise<void> {
  if (!(await legacyRescueDbExists())) return
  const { rescueStore } = window.conveyor
  let kept = 0
  for (const row of await listLegacyRecordings()) {
    if (isCancelled()) return
    try {
      // The conversion stands inside the `try` as well: a row whose sound can't be read is counted
      // as kept and does not stop the rows after it.
      const { stored } = await rescueStore.importRecording(await toRescueImportInput(row))
      if (stored) await deleteLegacyRecording(String(row.id))
      else kept++
    } catch {
      kept++
    }
  }
  // One kept row is enough to leave the old database in place for the next run.
  if (kept === 0 && !isCancelled()) await rescueStore.purgeLegacyIndexedDb()
}

async function wipe(): Promise<void> {
  // The async wrapper turns a synchronous throw into a rejection. Without it, a missing bridge
  // would keep the old rows from being cleared.
  const halves = await Promise.allSettled([
    (async () => window.conveyor.rescueStore.clear())(),
    clearLegacyRecordings(),
  ])
  await (async () => window.conveyor.rescueStore.purgeLegacyIndexedDb())().catch(() => {})
  notifyHistoryChanged()
  // The failure is thrown only now, after both halves have ended and the history was told. If both
  // failed, the core's reason wins, being first.
  const failed = halves.find((half) => half.status === 'rejected')
  if (failed) throw failed.reason ?? new Error('Failed to clear recovery recordings.')
}

const gate = createRescueStoreGate({ migrate, wipe })

export const migrateSonioxRescueRecordingsToMainStore = gate.migrate
export const clearAllSonioxRescueRecordings = gate.wipe
