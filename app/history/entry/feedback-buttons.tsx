/*
 * Lets the user vote on a take's text and shows the vote that this device remembers. Thumbs up
 * sends at once, whereas thumbs down only opens the dialog, whose reasons then go through the same
 * send function. The buttons and the stored vote change only after the backend has accepted the
 * answer.
 */
import { ThumbsDown, ThumbsUp } from 'lucide-react'
import { useState } from 'react'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import type { SpeechHistoryItem } from '../item'
import { EntryButton } from './entry-button'
import { getHistoryFeedback, setHistoryFeedback, useSubmitTranscriptionFeedback } from './feedback'
import { HistoryFeedbackReasonModal } from './feedback-reasons'
import type { Variant } from './shown-text'

interface FeedbackButtonsProps {
  item: SpeechHistoryItem
  /** The text that the user judges. */
  variant: Variant | undefined
}

export function FeedbackButtons({ item, variant }: FeedbackButtonsProps) {
  // Storage is read once, when the component mounts. After that, send updates this state and the
  // stored vote together.
  const [feedback, setFeedback] = useState(() => getHistoryFeedback(item.uid))
  const [isAsking, setAsking] = useState(false)
  const { mutateAsync: submit, isPending } = useSubmitTranscriptionFeedback()
  const vote = feedback?.vote

  async function send(answer: Parameters<typeof submit>[0]): Promise<void> {
    try {
      const before = feedback?.uid
      // An answer without an id keeps the earlier one, so a later vote can still replace it. After
      // 'feedback_1', the next vote is sent with uid 'feedback_1'.
      const uid = (await submit({ ...answer, ...(before && { uid: before }) })).uid ?? before
      const next = { vote: answer.isAccurate ? 'up' : 'down', ...(uid && { uid }) } as const
      setFeedback(next)
      setHistoryFeedback(item.uid, next)
      showSuccessToast('Thanks for your feedback')
      setAsking(false)
    } catch {
      // The dialog is closed only on success, so after a failure it stays open with its reasons
      // for another try.
      showErrorToast("Couldn't send your feedback. Please try again.")
    }
  }

  // The judged text is the variant in view, else the item's processed text, else the raw
  // transcript. An empty comment is left out of the request.
  const explain = (issues: string[], comment: string) =>
    send({
      isAccurate: false,
      issues,
      ...(comment && { comment }),
      rawTranscript: item.rawTranscript,
      polishedTranscript: variant?.processedText ?? item.processedText ?? item.rawTranscript,
    })

  return (
    <>
      <EntryButton
        label="Good transcription"
        aria-pressed={vote === 'up'}
        className={vote === 'up' ? 'text-success' : undefined}
        onClick={() => void send({ isAccurate: true })}
      >
        <ThumbsUp className="size-4" fill={vote === 'up' ? 'currentColor' : 'none'} aria-hidden />
      </EntryButton>
      <EntryButton
        label="Bad transcription"
        aria-pressed={vote === 'down'}
        className={vote === 'down' ? 'text-danger' : undefined}
        onClick={() => setAsking(true)}
      >
        <ThumbsDown className="size-4" fill={vote === 'down' ? 'currentColor' : 'none'} aria-hidden />
      </EntryButton>
      <HistoryFeedbackReasonModal
        open={isAsking}
        onOpenChange={setAsking}
        onSubmit={(issues, comment) => void explain(issues, comment)}
        isSubmitting={isPending}
      />
    </>
  )
}
