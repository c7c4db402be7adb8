/*
 * Sends two kinds of ratings to the backend and tells analytics about them. A transcription rating
 * goes into a single pending slot, waits out the debounce and is sent by flush, one request at a
 * time; the uid that comes back is kept in ctx.s so that a later rating changes the same row.
 * Answers to rating prompts skip the slot and the wait.
 */
import type { TimerHandle } from '../../../shared/clock'
import {
  postTranscriptionFeedback,
  type TranscriptionFeedbackBody,
} from '../../../shared/feedback/transcription'
import type { DictationControllerContext } from '../controller/context'
import { postProductFeedback, postRatingPromptDismissed, type RatingPrompt } from './rating-prompts'

/** People change their mind between thumbs up and down: the last choice within this time is the one that is sent. */
const FEEDBACK_DEBOUNCE_MS = 600

/**
 * Holds the user's choice alone; the uid and the transcripts are read from ctx.s when the body is
 * built.
 */
interface Submission {
  isAccurate: boolean
  issues: string[]
  comment: string
  surface: string
}

export type Feedback = ReturnType<typeof createFeedback>

/** Sends the user's ratings. Nothing here reports an error to the user. */
export function createFeedback(ctx: DictationControllerContext) {
  const { analytics, backend, clock } = ctx.deps
  let pending: Submission | null = null
  // Keeps sends from overlapping: a second rating sent before the first answer would go out
  // without the row's uid.
  let sending = false
  let timer: TimerHandle | undefined

  function buildBody({ isAccurate, issues, comment, surface }: Submission): TranscriptionFeedbackBody {
    const { feedbackUid, lastFeedbackTranscript } = ctx.s
    // A positive rating carries no issues, comment or transcripts. A negative one without issues
    // is sent as 'inaccurate'.
    return {
      isAccurate,
      source: surface || 'main-widget',
      ...(feedbackUid && { uid: feedbackUid }),
      ...(!isAccurate && {
        issues: issues.length > 0 ? issues : ['inaccurate'],
        ...(comment && { comment }),
        rawTranscript: lastFeedbackTranscript.raw,
        polishedTranscript: lastFeedbackTranscript.polished,
      }),
    }
  }

  async function flush(): Promise<void> {
    if (!backend.baseUrl || sending || !pending) return
    const { s } = ctx
    // Kept to compare by identity after the await, since a new output brings a new object.
    const rated = s.lastFeedbackTranscript
    const body = buildBody(pending)
    // Emptied before the await, so whatever is in the slot afterwards is a newer rating. A failed
    // one is not put back.
    pending = null
    sending = true
    try {
      const { apiFetch, baseUrl: backendBaseUrl } = backend
      const { uid } = await postTranscriptionFeedback({ apiFetch, backendBaseUrl, body })
      // Another output may be up for rating by now: this uid is not its.
      if (uid && s.lastFeedbackTranscript === rated) s.feedbackUid = uid
      analytics.capture('prompt_answered', {
        prompt_type: 'transcription_feedback',
        is_accurate: body.isAccurate,
        source: body.source,
        issues: body.issues,
        issue_count: body.issues?.length ?? 0,
        has_comment: body.comment !== undefined,
      })
    } catch (error) {
      analytics.captureException(error, { source: 'widget.transcription_feedback' })
    }
    sending = false
    // Sends a rating that came in during the request; with an empty slot, flush returns at once
    // and the chain ends.
    await flush()
  }

  return {
    submitTranscriptionFeedback(
      isAccurate: boolean,
      issues: string[],
      comment: string,
      surface: string,
    ): void {
      pending = { isAccurate, issues, comment, surface }
      clock.clearTimeout(timer)
      timer = clock.setTimeout(() => void flush(), FEEDBACK_DEBOUNCE_MS)
    },

    async submitRatingPrompt(prompt: RatingPrompt, score: number, comment: string): Promise<void> {
      // Leaves before analytics, so an answer that was never sent isn't counted.
      if (!backend.baseUrl) return
      try {
        await postProductFeedback(backend, { prompt, score, comment, source: 'native_widget' })
        analytics.capture('prompt_answered', { prompt_type: prompt, score, has_comment: comment !== '' })
      } catch (error) {
        analytics.captureException(error, { source: `widget.${prompt}_feedback` })
      }
    },

    async dismissRatingPrompt(prompt: RatingPrompt): Promise<void> {
      try {
        await postRatingPromptDismissed(backend, prompt)
      } catch (error) {
        analytics.captureException(error, { source: `widget.${prompt}_dismissed` })
      }
    },

    dispose(): void {
      clock.clearTimeout(timer)
      // A request under way isn't cancelled, but the flush after it now finds nothing to send.
      pending = null
    },
  }
}
