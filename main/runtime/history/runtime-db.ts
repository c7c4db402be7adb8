import { buildNewTranscriptionHistoryEntry, normalizeHistoryText } from '../../../shared/history/entry'
import type { RuntimeLog } from '../../../shared/log'
import type { Persistence } from '../../persistence'
import type { RuntimeDbPort } from '../ports'

/** How often a take that found no room on the disk is stored again. */
const ROOM_AGAIN_MS = 10_000

interface RuntimeDbDeps extends Pick<Persistence, 'history' | 'toneUsage'> {
  hasRecording(uid: string): boolean
  clock: { now(): number; setTimeout(run: () => void, ms: number): unknown }
  broadcastHistoryChanged(): void
  log: RuntimeLog
}

const toError = (error: unknown): Error => (error instanceof Error ? error : new Error(String(error)))

/** The database as a take sees it. Every window hears of a change to the history. */
export const createRuntimeDb = ({
  history,
  toneUsage,
  hasRecording,
  clock,
  broadcastHistoryChanged,
  log,
}: RuntimeDbDeps): RuntimeDbPort => ({
  async saveNewTranscription(entry, meta) {
    const { uid, recordingUid = uid } = entry
    const record = buildNewTranscriptionHistoryEntry(entry, meta, new Date(clock.now()))
    function store(): void {
      history.saveTextOf(recordingUid, record)
      broadcastHistoryChanged()
    }
    /** The recording stands in for the take meanwhile. Whoever deletes it, or signs out, wants no take either. */
    function storeOnceThereIsRoom(): void {
      clock.setTimeout(() => {
        if (!hasRecording(recordingUid)) return
        try {
          store()
        } catch {
          storeOnceThereIsRoom()
        }
      }, ROOM_AGAIN_MS)
    }
    try {
      store()
    } catch (error) {
      storeOnceThereIsRoom()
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
})
