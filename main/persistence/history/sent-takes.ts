// Recognises, among the texts that the account lists, those of takes whose own answer was lost. The account knows them by
// ids of which this device has never heard, so that only what was noted before they were sent can tell.

import { SAME_MOMENT_MS } from '../../../shared/history/entry'
import type { HistoryRecord } from '../../ipc/schemas/history'

export interface SentTake {
  /** The uid that it has on this device. */
  uid: string
  at: string
  appName: string
  /** What a command was for; empty for everything else. */
  selection: string
  words: string
  /** Its answer may still come. */
  isAwaited: boolean
}

export const uploadedTake = (record: HistoryRecord, at: string): SentTake => ({
  uid: record.uid,
  at,
  appName: record.appName,
  ...(record.type === 'voice_command'
    ? { selection: record.voiceCommandRaw ?? '', words: record.voiceCommandName ?? '' }
    : { selection: '', words: record.processedTexts[0]?.processedText ?? '' }),
  isAwaited: false,
})

/** What every style leaves out: sounds of thinking, and words that only join two sentences. */
const LEFT_OUT = /^(?:u+h+m*|u+m+|e+r+m*|h+m+|mhm|and|so|well)$/
/** What a style for letters puts around the words. */
const GREETING = /^[^\n]*,\n\n/
const SIGN_OFF = /\n\n[^\n]*,(?:\n[^\n]+)*$/

/** Equal for two texts that say the same in the same words. */
function sound(text: string): string {
  const letters = text.toLowerCase().replace(/['’]/g, '')
  const words = letters.match(/[\p{L}\p{M}\p{N}]+/gu) ?? []
  return words.filter((word) => !LEFT_OUT.test(word)).join(' ')
}

/** Whether this is surely the take's text: given to another take, it would replace what was said there. */
export function isTextOf(take: SentTake, copy: HistoryRecord): boolean {
  if (Math.abs(Date.parse(copy.createdAt) - Date.parse(take.at)) > SAME_MOMENT_MS) return false
  if (copy.appName.trim() !== take.appName.trim()) return false
  if (copy.type === 'voice_command') {
    return copy.voiceCommandRaw === take.selection && copy.voiceCommandName === take.words
  }
  const said = sound(take.words)
  const [{ processedText: text } = { processedText: '' }] = copy.processedTexts
  const body = text.replace(SIGN_OFF, '')
  return (
    said !== '' &&
    take.selection === '' &&
    [text, body, text.replace(GREETING, ''), body.replace(GREETING, '')].some((each) => sound(each) === said)
  )
}
