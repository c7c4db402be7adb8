/*
 * Asks in a dialog what was wrong with a transcription and hands the chosen reasons and the
 * comment to its owner. The choices live in this component, but the owner decides whether the
 * dialog is open and does the sending. Submitting therefore neither clears nor closes anything
 * here.
 */
import { type FormEvent, useId, useState } from 'react'
import { FEEDBACK_REASONS } from '../../../shared/feedback/reasons'
import { Button } from '../../components/ui/button'
import { Dialog } from '../../components/ui/dialog'
import { inputLook } from '../../components/ui/field'
import { HistorySelectableChip } from './selectable-chip'

/**
 * The textarea enforces this limit on what is typed, before the comment is trimmed.
 */
const MAX_COMMENT_LENGTH = 1000

interface HistoryFeedbackReasonModalProps {
  open: boolean
  /** Called when the user closes the dialog. If its owner closes it, what was chosen is still there the next time. */
  onOpenChange(open: false): void
  onSubmit(issues: string[], comment: string): void
  isSubmitting?: boolean
}

export function HistoryFeedbackReasonModal(props: HistoryFeedbackReasonModalProps) {
  const { open, onOpenChange, onSubmit, isSubmitting = false } = props
  const [issues, setIssues] = useState<string[]>([])
  const [comment, setComment] = useState('')
  const commentId = useId()
  // This return has to come after the hooks, which React needs in the same order on each render.
  // While the owner keeps the component mounted, the state outlives a closed dialog.
  if (!open) return null

  // A reason chosen again moves to the end of the list: with A and B chosen, clicking A twice
  // gives B, A.
  const toggle = (slug: string) =>
    setIssues(issues.includes(slug) ? issues.filter((issue) => issue !== slug) : [...issues, slug])

  // Closing by the user discards the draft before the owner is told, so the next opening starts
  // empty.
  function close(): void {
    setIssues([])
    setComment('')
    onOpenChange(false)
  }

  function submit(event: FormEvent): void {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault()
    // A comment of spaces only becomes an empty string, which the feedback buttons leave out of
    // the request.
    onSubmit(issues, comment.trim())
  }

  return (
    <Dialog
      title="Sorry to hear that. What went wrong?"
      description="We read your feedback together with this transcription. It helps us improve."
      onClose={close}
      busy={isSubmitting}
    >
      <form data-unsaved={comment !== ''} onSubmit={submit} className="mt-5 flex flex-col">
        <fieldset className="grid grid-cols-3 gap-2">
          <legend className="sr-only">What went wrong</legend>
          {FEEDBACK_REASONS.map(({ slug, label }) => (
            <HistorySelectableChip
              key={slug}
              active={issues.includes(slug)}
              onClick={() => toggle(slug)}
              className="h-9 rounded-control border"
              activeClassName="border-accent-strong bg-accent-soft/70 text-ink-strong"
              inactiveClassName="border-line-strong bg-card text-ink hover:bg-paper"
            >
              {label}
            </HistorySelectableChip>
          ))}
        </fieldset>
        <label htmlFor={commentId} className="mt-5 mb-1.5 font-medium text-ink-strong">
          Description (optional)
        </label>
        <div className="relative">
          <textarea
            id={commentId}
            rows={5}
            maxLength={MAX_COMMENT_LENGTH}
            value={comment}
            onChange={(event) => setComment(event.target.value)}
            placeholder="Tell us what went wrong..."
            className={`block resize-none pt-2 pb-12 ${inputLook}`}
          />
          <Button
            type="submit"
            size="small"
            disabled={issues.length === 0 || isSubmitting}
            className="absolute right-2 bottom-2"
          >
            {isSubmitting ? 'Submitting…' : 'Submit'}
          </Button>
        </div>
      </form>
    </Dialog>
  )
}
