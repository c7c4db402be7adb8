import type { HistoryRecord } from '../../../main/ipc/schemas'

const MAX_LENGTH = 120

const collapseWhitespace = (text: string | null | undefined): string =>
  (text ?? '').replace(/\s+/g, ' ').trim()

/** The last text of a take, in one line. */
export function previewText({
  processedTexts,
  rawTranscript,
}: Pick<HistoryRecord, 'processedTexts' | 'rawTranscript'>): string {
  const results = processedTexts.map(({ processedText }) => collapseWhitespace(processedText))
  const text = results.findLast(Boolean) ?? collapseWhitespace(rawTranscript)
  return text.length <= MAX_LENGTH ? text : `${text.slice(0, MAX_LENGTH - 3)}…`
}
