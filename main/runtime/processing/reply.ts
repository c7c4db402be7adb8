import { asRecord, type Fields, textOrEmpty } from '../../../shared/backend/read'
import { sanitizeTranscriptText } from '../../../shared/speech/transcript-text'
import { hasWeeklyLimitReachedFromPayload } from '../texts/quota'

interface TranscriptionReply {
  /** The styled text; empty when none came. */
  text: string
  tone: string
  /** The backend's history row. */
  uid: string
  /** The account can't pay for another request. */
  exhausted: boolean
  balance: number | null
  weeklyLimitReached: boolean
}

const record = (value: unknown): Fields => asRecord(value) ?? {}
const textOf = (value: unknown): string => textOrEmpty(value).trim()

/** A body that is no JSON says nothing, and so does a field of the wrong type. */
export function readTranscriptionReply(body: string): TranscriptionReply {
  let parsed: Fields = {}
  try {
    parsed = record(JSON.parse(body))
  } catch {}
  const data = record(parsed.data)
  const credits = record(data.credits)
  return {
    text: sanitizeTranscriptText(textOf(data.cleanedTranscript ?? parsed.cleanedTranscript)),
    tone: textOf(data.tone ?? parsed.tone),
    uid: textOf(data.uid ?? parsed.uid),
    exhausted: credits.canMakeNextRequest === false,
    balance: typeof credits.balance === 'number' ? credits.balance : null,
    weeklyLimitReached: hasWeeklyLimitReachedFromPayload(parsed),
  }
}
