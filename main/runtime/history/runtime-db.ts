import { buildNewTranscriptionHistoryEntry, normalizeHistoryText } from '../../../shared/history/entry'
import type { RuntimeLog } from '../../../shared/log'
import type { Persistence } from '../../persistence'
import type { RuntimeDbPort } from '../ports'

/** How often takes that found no room on the disk are stored again. */
const ROOM_AGAIN_MS = 10_000

interface RuntimeDbDeps extends Pick<Persistence, 'history' | 'toneUsage'> {
  hasRecording(uid: string): boolean
  clock: { now(): number; setTimeout(run: () => void, ms: number): unknown }
  broadcastHistoryChanged(): void
  log: RuntimeLog
}

const toError = (error: unknown): Error => (error instanceof Error ? error : new Error(String(error)))

/** The database as a take sees it. Every window hears of a change to the history. */
export function createRuntimeDb(deps: RuntimeDbDeps): RuntimeDbPort {
  const { history, toneUsage, hasRecording, clock, broadcastHistoryChanged, log } = deps
  const waiting: (() => void)[] = []

  function storeLater(store: () => void): void {
    waiting.push(store)
    if (waiting.length === 1) clock.setTimeout(storeWaiting, ROOM_AGAIN_MS)
  }

  /** Where one finds no room, the others need not try: each may read the whole history for that. */
  function storeWaiting(): void {
    try {
      for (; waiting[0]; waiting.shift()) waiting[0]()
    } catch {
      // Whatever else is wrong with this one, it keeps no other from its turn.
      waiting.push(waiting.shift()!)
      clock.setTimeout(storeWaiting, ROOM_AGAIN_MS)
    }
  }

  return {
    async saveNewTranscription(entry, meta) {
      const { uid, recordingUid = uid } = entry
      const record = buildNewTranscriptionHistoryEntry(entry, meta, new Date(clock.now()))
      function store(): void {
        history.saveTextOf(recordingUid, record)
        broadcastHistoryChanged()
      }
      try {
        store()
      } catch (error) {
        // Tried again for as long as the take's recording is there: it goes when the take is deleted, or at a sign-out.
        storeLater(() => hasRecording(recordingUid) && store())
        throw error
      }
      return uid
    },

    async appendToneVariant(uid, toneName, text, appLabel) {
      const record = history.getHistoryRecord(uid)
      const processedText = record && normalizeHistoryText(text, record.sourceType)
      if (!processedText) return
      history.appendHistoryToneVariant({ uid, toneName, processedText, appLabel })
      broadcastHistoryChanged()
    },

    async getToneUsage(userUid, packageId) {
      try {
        return { records: toneUsage.getToneUsageForUserPackage(userUid, packageId), error: null }
      } catch (error) {
        return { records: [], error: toError(error) }
      }
    },

    async getWidgetToneSelection(userUid, packageId) {
      try {
        return { record: toneUsage.getWidgetToneSelectionForUserPackage(userUid, packageId), error: null }
      } catch (error) {
        return { record: null, error: toError(error) }
      }
    },

    async setWidgetToneSelection(userUid, packageId, selectedToneUid) {
      try {
        toneUsage.setWidgetToneSelectionForUserPackage({ userUid, packageId, selectedToneUid })
      } catch (error) {
        // The style is used all the same; it is only not remembered.
        log('warn', '[tone-usage] failed to store the selection', { message: String(error) })
      }
    },

    async recordToneUsage(userUid, packageId, toneUid, { appPackageName }) {
      try {
        toneUsage.recordToneUsageForUserPackage({ userUid, packageId, toneUid, appPackageName })
      } catch (error) {
        // One use is missing from the order of the styles.
        log('warn', '[tone-usage] failed to record usage', { message: String(error) })
      }
    },
  }
}
