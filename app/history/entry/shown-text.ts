// What an entry has to show: its words, what the styles made of them, and what is still to come.

import type { HistoryRecord } from '../../../main/ipc/schemas'
import { carriesNewText, mayHoldMore, type SpeechHistoryItem, toneNameToLabel } from '../item'

export type EntryView = 'raw' | 'command' | 'refined'
export type Variant = HistoryRecord['processedTexts'][number]

export const variantLabel = ({ toneName }: Variant): string => toneNameToLabel(toneName) ?? toneName

/** The take's texts in other styles, without those that only repeat what was heard while it waits for its own text. */
export const variantsOf = (item: SpeechHistoryItem): Variant[] =>
  item.rescuePending
    ? item.processedTexts.filter((variant) => carriesNewText(variant, item.rawTranscript))
    : item.processedTexts

export function rescueDurationLabel(seconds: number | null): string | null {
  if (!seconds || !Number.isFinite(seconds) || seconds < 0) return null
  const whole = Math.max(1, Math.round(seconds))
  if (whole <= 60) return `${whole}-second`
  const rest = whole % 60
  return `${Math.floor(whole / 60)}-minute${rest ? ` ${rest}-second` : ''}`
}

function pendingText({ rescueDurationSeconds }: SpeechHistoryItem, isInFlight: boolean): string {
  if (isInFlight) return 'Transcribing… this will update as soon as the text is ready.'
  const duration = rescueDurationLabel(rescueDurationSeconds)
  const recording = duration ? `${duration} audio recording` : 'audio recording'
  return `Transcription was interrupted. Recover text from your saved ${recording}.`
}

/**
 * Whether a note stands in the place of a take's words. Where they are known to the end, as when only the style failed,
 * they are shown though more can be made of the recording.
 */
export function isAwaitingWords({ rescuePending, rescueReason, rawTranscript }: SpeechHistoryItem): boolean {
  return rescuePending && (!rawTranscript.trim() || mayHoldMore({ reason: rescueReason }))
}

interface Shown {
  view: EntryView
  variant: Variant | undefined
  isInFlight: boolean
}

export function displayText(item: SpeechHistoryItem, { view, variant, isInFlight }: Shown): string {
  if (view === 'raw' && isAwaitingWords(item)) return pendingText(item, isInFlight)
  const isCommand = item.type === 'voice_command'
  const texts = {
    raw: (isCommand && item.voiceCommandRaw) || item.rawTranscript,
    command: item.voiceCommandName,
    refined: variant?.processedText ?? (isCommand ? item.processedText : null),
  }
  return texts[view]?.trim() ?? ''
}
