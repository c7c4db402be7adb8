import { buildNewTranscriptionHistoryEntry, normalizeHistoryText } from '../../../shared/history/entry'
import type { RuntimeLog } from '../../../shared/log'
import type { Persistence } from '../../persistence'
import type { RuntimeDbPort } from '../ports'

interface RuntimeDbDeps extends Pick<Persistence, 'history' | 'toneUsage'> {
  clock: { now(): number }
  broadcastHistoryChanged(): void
  log: RuntimeLog
}

const toError = (error: unknown): Error => (error instanceof Error ? error : new Error(String(error)))

/** The database as a take sees it. Every window hears of a change to the history. */
export const createRuntimeDb = ({
  history,
  toneUsage,
  clock,
  broadcastHistoryChanged,
  log,
}: RuntimeDbDeps): RuntimeDbPort => ({
  async saveNewTranscription(entry, meta) {
    const record = buildNewTranscriptionHistoryEntry(entry, meta, new Date(clock.now()))
    history.saveTextOf(entry.recordingUid ?? entry.uid, record)
    broadcastHistoryChanged()
    return entry.uid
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
