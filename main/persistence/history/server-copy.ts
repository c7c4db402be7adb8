import { type HistoryRecord, SPEECH_HISTORY_LOCAL_USER_ID } from '../../ipc/schemas/history'

/**
 * The backend's history holds styled texts only, no spoken words, durations or speeds. A take made on this device
 * keeps its own figures and gains the styled versions that it lacks. The same record comes back when it lacks none.
 * A copy is whole when it is known to have come of all the words.
 */
export function mergeServerCopy(own: HistoryRecord, server: HistoryRecord, isWhole: boolean): HistoryRecord {
  const texts = [...own.processedTexts]
  let next = texts.length
  // A text that was recovered here has replaced one which the account still has: that one stays the older of the two.
  for (const version of server.processedTexts.toReversed()) {
    const at = texts.findIndex((text) => versionKey(text) === versionKey(version))
    if (at !== -1) next = at
    else {
      // What a style has made of the take here since then stays the newest.
      const later = texts.findIndex(
        ({ createdAt }, place) => place > 0 && Date.parse(createdAt) > Date.parse(version.createdAt),
      )
      if (later !== -1) next = Math.min(next, later)
      texts.splice(next, 0, version)
    }
  }
  const isUnowned = own.userId === SPEECH_HISTORY_LOCAL_USER_ID
  if (texts.length === own.processedTexts.length && own.synced && !isUnowned) return own
  return {
    ...own,
    userId: isUnowned ? server.userId : own.userId,
    processedTexts: texts,
    synced: own.synced || isWhole || !lacksWords(server, own),
  }
}

/** Without the marks of a list. */
const wordsOf = (text: string): string[] => text.match(/[\p{L}\p{M}\p{N}]+/gu) ?? []

const countLongest = ({ processedTexts }: HistoryRecord): number =>
  Math.max(0, ...processedTexts.map(({ processedText }) => wordsOf(processedText).length))

/** Whether the account's copy was made before all words of the take were known: the rest was recovered here. */
const lacksWords = (server: HistoryRecord, own: HistoryRecord): boolean =>
  countLongest(server) < countLongest(own)

const versionKey = ({ toneName, processedText }: HistoryRecord['processedTexts'][number]) =>
  JSON.stringify([toneName.trim(), processedText.trim()])
