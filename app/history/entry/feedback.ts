// What the user thinks of a take's text. The backend gets it, and this device remembers the vote.

import { useMutation } from '@tanstack/react-query'
import { asRecord } from '../../../shared/backend/read'
import { settings } from '../../../shared/build-settings'
import {
  postTranscriptionFeedback,
  type TranscriptionFeedbackBody,
} from '../../../shared/feedback/transcription'
import { useAnalytics } from '../../analytics/use-analytics'
import { useAuth } from '../../api/session/auth'
import { recallJson, remember } from '../../storage'

/**
 * One entry holds the votes of all takes, as a JSON object keyed by the take's uid.
 */
const HISTORY_FEEDBACK_KEY = 'history-feedback-v1'

interface HistoryFeedback {
  vote: 'up' | 'down'
  /** The id of the earlier vote, which the backend then changes in place of adding another one. */
  uid?: string
}

/**
 * Anything stored that is not a record counts as no votes at all.
 */
const readAll = (): Record<string, unknown> => asRecord(recallJson(HISTORY_FEEDBACK_KEY)) ?? {}

/**
 * Stored data is checked field by field: an unknown vote gives null, while a uid that is not a
 * string is dropped and the vote kept.
 */
export function getHistoryFeedback(entryUid: string): HistoryFeedback | null {
  const stored = asRecord(readAll()[entryUid])
  if (stored?.vote !== 'up' && stored?.vote !== 'down') return null
  return { vote: stored.vote, ...(typeof stored.uid === 'string' && { uid: stored.uid }) }
}

export function setHistoryFeedback(entryUid: string, feedback: HistoryFeedback): void {
  // The whole record is read again and written back, so the votes of other takes survive.
  remember(HISTORY_FEEDBACK_KEY, JSON.stringify({ ...readAll(), [entryUid]: feedback }))
}

export function useSubmitTranscriptionFeedback() {
  const { apiFetch } = useAuth()
  const { capture } = useAnalytics()
  const { mutateAsync, isPending } = useMutation({
    async mutationFn(answer: Omit<TranscriptionFeedbackBody, 'source'>): Promise<{ uid: string | null }> {
      const body = { ...answer, source: 'history' }
      const { backendUrl: backendBaseUrl } = settings
      const { ok, uid } = await postTranscriptionFeedback({ apiFetch, backendBaseUrl, body })
      // A refusal has to become an exception here, since callers take a resolved promise as
      // success and then remember the vote.
      if (!ok) throw new Error('Failed to submit transcription feedback.')
      // This is reached only after the backend has accepted the answer, so failed attempts are not
      // counted. The event tells whether there was a comment, not its text.
      capture('prompt_answered', {
        prompt_type: 'transcription_feedback',
        is_accurate: answer.isAccurate,
        surface: 'main_window',
        source: 'history',
        issues: answer.issues,
        issue_count: answer.issues?.length ?? 0,
        has_comment: Boolean(answer.comment?.trim()),
      })
      // The id may be null, and the caller then keeps the one it had.
      return { uid }
    },
  })
  return { mutateAsync, isPending }
}
