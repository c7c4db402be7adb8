import { asRecord, type Fields, textOrEmpty, textOrNull } from '../../../shared/backend/read'
import { parseJson } from '../../../shared/json'
import { sanitizeTranscriptText } from '../../../shared/speech/transcript-text'
import { hasWeeklyLimitReachedFromPayload } from '../texts/quota'

interface TranscriptionReply {
  /** The styled text; null when the answer holds none, not even an empty one. */
  text: string | null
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
  const parsed = record(parseJson(body))
  const data = record(parsed.data)
  const credits = record(data.credits)
  const styled = textOrNull(data.cleanedTranscript) ?? textOrNull(parsed.cleanedTranscript)
  return {
    text: styled === null ? null : sanitizeTranscriptText(styled),
    tone: textOf(data.tone ?? parsed.tone),
    uid: textOf(data.uid ?? parsed.uid),
    exhausted: credits.canMakeNextRequest === false,
    balance: typeof credits.balance === 'number' ? credits.balance : null,
    weeklyLimitReached: hasWeeklyLimitReachedFromPayload(parsed),
  }
}
