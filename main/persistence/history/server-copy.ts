import { type HistoryRecord, SPEECH_HISTORY_LOCAL_USER_ID } from '../../ipc/schemas/history'

/**
 * The backend's history holds styled texts only, no spoken words, durations or speeds. A take made on this device
 * keeps its own figures and gains the styled versions that it lacks. The same record comes back when it lacks none.
 */
export function mergeServerCopy(own: HistoryRecord | null, server: HistoryRecord): HistoryRecord {
  if (!own) return { ...server, synced: true }
  const known = new Set(own.processedTexts.map(versionKey))
  const missing = server.processedTexts.filter((version) => !known.has(versionKey(version)))
  const isUnowned = own.userId === SPEECH_HISTORY_LOCAL_USER_ID
  if (missing.length === 0 && own.synced && !isUnowned) return own
  return {
    ...own,
    userId: isUnowned ? server.userId : own.userId,
    processedTexts: [...own.processedTexts, ...missing],
    synced: true,
  }
}

const versionKey = ({ toneName, processedText }: HistoryRecord['processedTexts'][number]) =>
  JSON.stringify([toneName.trim(), processedText.trim()])
