/*
 * Shows the form for a feature idea, sends it and then puts a thank-you in its place. What the
 * user writes is held by `useWritten` under the name 'idea', and the description of the device is
 * added only when the idea is sent. A submit first checks the values, then waits for the backend,
 * and only after that records the event, drops the written text and switches to the thanks.
 */
import { Sparkles } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { toUserMessage } from '../../api/errors'
import { TextArea, TextField } from '../../components/ui/field'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import { useWritten } from '../../storage'
import { FEATURE_AREAS, type FeatureArea, getFeatureRequestBlockers } from './feature-request'
import { useCreateFeatureRequest } from './send'
import { Choice, Optional, SupportForm, Thanks } from './support-form'
import { useThisDevice } from './use-this-device'

/**
 * The cast keeps the type of `area` open: without it the type would be plain `null`, and no chosen
 * area could be written to it.
 */
const EMPTY = { area: null as FeatureArea | null, title: '', description: '', workaround: '' }

/** This form is shown only in the settings; the main window has no page for it. */
export function SuggestFeaturePage() {
  const { capture } = useAnalytics()
  const { send, isSending } = useCreateFeatureRequest()
  const metadata = useThisDevice()
  const { form: idea, write, isUnsaved, forget } = useWritten('idea', EMPTY)
  const [isSent, setSent] = useState(false)

  useEffect(() => {
    capture('screen_viewed', {
      screen: 'suggest_feature',
      screen_type: 'section',
      surface: 'main_window',
      embedded: true,
    })
  }, [capture])

  async function submit(): Promise<void> {
    const { area, title, description, workaround } = idea
    // Takes only the first blocker, so a form that lacks several things asks for them one at a
    // time, from the top down.
    const [blocker] = getFeatureRequestBlockers(idea)
    // Testing `area` as well narrows it from null for the send below.
    if (blocker || !area) return showErrorToast(blocker ?? 'Add a bit more detail before sending.')
    try {
      // The texts go out trimmed, and a workaround of nothing but spaces becomes undefined instead
      // of an empty text.
      await send({
        area,
        title: title.trim(),
        description: description.trim(),
        workaround: workaround.trim() || undefined,
        metadata,
      })
    } catch (error) {
      // Returning here skips all that follows, so a failed send leaves the written text in the
      // form for another try.
      return showErrorToast(toUserMessage(error, "Couldn't send your suggestion. Please try again."))
    }
    // The event carries the chosen area but none of the text that the user wrote.
    capture('feedback_submitted', {
      feedback_type: 'feature_request',
      feature: 'feedback',
      surface: 'main_window',
      area,
    })
    forget()
    setSent(true)
    showSuccessToast('Suggestion sent. Thank you.')
  }

  if (isSent) {
    return (
      <Thanks
        icon={Sparkles}
        heading="Thanks for your idea"
        text="We read every suggestion."
        again="Suggest another feature"
        onAgain={() => setSent(false)}
      />
    )
  }
  return (
    <SupportForm
      intro="Tell us what would make Wembrix better for you. What should it do, and what would it let you stop doing?"
      isUnsaved={isUnsaved}
      isSending={isSending}
      onSubmit={() => void submit()}
    >
      <Choice
        label="Area *"
        placeholder="Which part of Wembrix?"
        value={idea.area}
        items={FEATURE_AREAS}
        onChange={(area) => write({ area })}
      />
      <TextField
        label="Title *"
        placeholder="e.g. Per-app default style"
        maxLength={200}
        value={idea.title}
        onChange={(event) => write({ title: event.target.value })}
      />
      <TextArea
        label="What should it do? *"
        placeholder="Describe the feature and the problem it would solve for you."
        maxLength={2000}
        value={idea.description}
        onChange={(event) => write({ description: event.target.value })}
      />
      <TextArea
        label={<Optional>What do you do today instead?</Optional>}
        placeholder="What you do today instead, or the tool you switch to."
        rows={3}
        maxLength={1000}
        value={idea.workaround}
        onChange={(event) => write({ workaround: event.target.value })}
      />
    </SupportForm>
  )
}
