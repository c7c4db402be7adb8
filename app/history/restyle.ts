import { asRecord } from '../../shared/backend/read'
import { type ApiFetch, getOsForApi } from '../../shared/backend/request'
import { sanitizeTranscriptText } from '../../shared/speech/transcript-text'
import { CREDITS_ERROR_MESSAGE, UserFacingError } from '../api/errors'
import { postJson } from '../api/post'
import type { SpeechHistoryItem } from './item'

const PAYMENT_REQUIRED = 402

export interface TranscriptProcessResult {
  originalText: string
  processedText: string
  toneLabel: string
}

type StyledItem = Pick<
  SpeechHistoryItem,
  'uid' | 'sessionId' | 'sourceType' | 'appName' | 'packageId' | 'platform'
>

const textOr = (value: unknown, fallback: string): string =>
  typeof value === 'string' && value.trim() ? value.trim() : fallback

/** Writes the text of a stored take in another style. */
export async function processHistoryTranscript(
  apiFetch: ApiFetch,
  options: {
    item: StyledItem
    originalText: string
    toneId: string
    resolveToneLabel(toneId: string): string | undefined
  },
): Promise<TranscriptProcessResult & { billedSttSource: 'none' }> {
  const { item, originalText, resolveToneLabel } = options
  const [appName, packageId, platform] = [item.appName, item.packageId, item.platform].map((text) =>
    text.trim(),
  )
  const toneId = options.toneId.trim()
  const transcriptionUid = item.uid.trim() || item.sessionId?.trim()
  const os = platform && `?os=${encodeURIComponent(getOsForApi(platform))}`
  const response = await postJson(apiFetch, `/transcription${os}`, {
    rawTranscript: originalText,
    appName: appName || 'Unknown',
    sttSource: 'none',
    ...(appName && { appLabel: appName }),
    ...(packageId && { packageId }),
    ...(platform && { platform }),
    ...(item.sourceType === 'selected_text' && { isSelectedText: true }),
    type: toneId ? 'polish' : 'dictate',
    ...(toneId && { toneFromFrontend: toneId }),
    ...(transcriptionUid && { transcriptionUid }),
  })
  if (response.status === PAYMENT_REQUIRED) throw new UserFacingError(CREDITS_ERROR_MESSAGE)
  const answer = asRecord(await response.json().catch(() => null)) ?? {}
  const data = asRecord(answer.data) ?? {}
  const styled = data.cleanedTranscript ?? answer.cleanedTranscript
  // An answer without a text counts as a failure, because nothing was rewritten.
  if (!response.ok || typeof styled !== 'string') {
    throw new Error(textOr(answer.message, 'Failed to process transcript.'))
  }
  const cleaned = styled.trim()
  const label = toneId ? (resolveToneLabel(toneId) ?? 'Processed') : 'Processed'
  return {
    originalText,
    processedText: cleaned ? sanitizeTranscriptText(cleaned) : originalText,
    toneLabel: textOr(data.tone ?? answer.tone, label),
    billedSttSource: 'none',
  }
}
