/*
 * Collects a name and a prompt for a new style, can have the prompt refined, and creates the
 * style. The text lives in a stored draft and not in plain component state, so it outlasts the
 * dialog until it is forgotten after a successful creation or by starting over. Both fields are
 * trimmed before they are measured, compared or sent. A single error state serves submitting and
 * refining, and its flag decides whether the message appears as a notice about the prompt or as a
 * plain alert.
 */
import { type FormEvent, useState } from 'react'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { useAnalytics } from '../../../analytics/use-analytics'
import { toUserMessage } from '../../../api/errors'
import { TonePromptValidationError } from '../../../api/tones/client'
import { useCreateTone } from '../../../api/tones/hooks'
import { ConfirmDialog } from '../../../components/confirm-dialog'
import { Button } from '../../../components/ui/button'
import { Dialog } from '../../../components/ui/dialog'
import { useWritten } from '../../../storage'
import { countPromptStats } from '../prompt-text'
import { hasName, MIN_STYLE_NAME_LENGTH, MIN_STYLE_PROMPT_LENGTH } from './limits'
import { NameField } from './name-field'
import { PromptField } from './prompt-field'
import { useStyleRefinement } from './refinement'
import { StylePromptValidationNotice } from './validation-notice'

/**
 * With promptRejected set, the message is about the prompt itself: it marks that field as invalid
 * and is shown in the validation notice.
 */
interface FormError {
  message: string
  promptRejected: boolean
}

const NOT_CREATED = 'Failed to create style.'
const plainError = (message: string): FormError => ({ message, promptRejected: false })
/** The backend's own words, unless the failure came from elsewhere. */
const messageOf = (thrown: unknown, fallback: string): string =>
  toUserMessage(thrown, thrown instanceof Error && thrown.message ? thrown.message : fallback)

interface CreateStyleDialogProps {
  /** The styles that the user has already, whose names are taken. */
  tones: readonly ToneWithApps[]
  /**
   * Called after the draft has been forgotten. Closing the dialog is left to the owner.
   */
  onCreated(): void
  onClose(): void
}

/** The dialog is open for as long as it is mounted. */
export function CreateStyleDialog({ tones, onCreated, onClose }: CreateStyleDialogProps) {
  const { capture } = useAnalytics()
  const { mutateAsync: create, isPending: isSaving } = useCreateTone()
  const refinement = useStyleRefinement({ context: 'create' }, 'tone')
  // The draft is stored under a fixed key, so there is one unfinished new style at a time, and
  // opening the dialog again brings it back.
  const written = useWritten('new style', { name: '', prompt: '' })
  const { name, prompt } = written.form
  const [error, setError] = useState<FormError | null>(null)
  // The prompt as it was sent to the last refinement. While it is null, no way back is offered.
  const [previousPrompt, setPreviousPrompt] = useState<string | null>(null)
  const [asksToStartOver, setAsksToStartOver] = useState(false)

  const label = name.trim()
  const promptDescription = prompt.trim()
  // An empty field is not reported as too short, so a fresh form shows no errors. Blanks around
  // the text do not count: "  ab  " has a length of 2.
  const isNameTooShort = label !== '' && label.length < MIN_STYLE_NAME_LENGTH
  const isPromptTooShort = promptDescription !== '' && promptDescription.length < MIN_STYLE_PROMPT_LENGTH
  const canSave =
    label.length >= MIN_STYLE_NAME_LENGTH && promptDescription.length >= MIN_STYLE_PROMPT_LENGTH && !isSaving

  // Checks, creates, reports and then cleans up, in that order. A failure at any step before the
  // cleanup leaves the draft as it was, so the user can correct it and submit again.
  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault()
    // Pressing Enter in a field can submit the form too, so the condition of the button is checked
    // again here.
    if (!canSave) return
    if (hasName(tones, label)) return setError(plainError('A style with this name already exists.'))
    setError(null)
    try {
      // Without an id nothing says that there is a new style, and what was written would be gone with this dialog.
      if (!(await create({ label, promptDescription }))) return setError(plainError(NOT_CREATED))
    } catch (thrown) {
      // This kind of error concerns the prompt and gets the notice; a failure of another kind
      // becomes a plain alert.
      const promptRejected = thrown instanceof TonePromptValidationError
      return setError({ message: messageOf(thrown, NOT_CREATED), promptRejected })
    }
    capture('object_created', {
      object_type: 'style',
      object_source: 'custom',
      feature: 'styles',
      surface: 'main_window',
      object_label: label,
      ...countPromptStats(promptDescription),
    })
    // Comes after the creation has succeeded. Forgetting earlier would lose the text if the
    // request failed.
    written.forget()
    onCreated()
  }

  // Replaces the prompt with a refined one and keeps the trimmed text that was sent, so that
  // revert can restore it. If the refinement throws, prompt and way back both stay as they were.
  async function refine(): Promise<void> {
    if (promptDescription === '') return setError(plainError('Enter a system prompt first to enhance it.'))
    setError(null)
    try {
      const refined = await refinement.refine(promptDescription)
      // Null means there is no refined text to take over. The draft stays, and no error is shown.
      if (refined === null) return
      setPreviousPrompt(promptDescription)
      written.write({ prompt: refined })
    } catch (thrown) {
      setError(plainError(messageOf(thrown, "Couldn't refine that prompt. Please try again.")))
    }
  }

  /** Forgets what was wrong once somebody writes on, but not what the backend has against the prompt. */
  function write(text: Partial<typeof written.form>): void {
    written.write(text)
    // The updater works on the latest error and not on that of the render in which the handler was
    // made. A refusal of the prompt stays until submitting, refining, reverting or starting over
    // sets the error anew.
    setError((said) => (said?.promptRejected ? said : null))
  }

  // Goes back one step. Clearing the previous prompt also removes the button, so the same
  // refinement cannot be undone twice.
  function revert(previous: string): void {
    written.write({ prompt: previous })
    setPreviousPrompt(null)
    setError(null)
    refinement.reportUndone()
  }

  // Clears the way back and the error along with the draft, since both belong to the discarded
  // text.
  function startOver(): void {
    written.forget()
    setPreviousPrompt(null)
    setError(null)
  }

  return (
    <Dialog
      title="Create Style"
      onClose={onClose}
      busy={isSaving}
      closeButton={false}
      className="h-fit w-[560px] overflow-y-auto p-6"
    >
      <form
        data-unsaved={written.isUnsaved}
        onSubmit={(event) => void submit(event)}
        className="mt-5 flex flex-col gap-4"
      >
        <NameField
          label="Style name"
          value={name}
          onChange={(name) => write({ name })}
          disabled={isSaving}
          placeholder="e.g., Professional Concise"
          error={isNameTooShort && `Style name must be at least ${MIN_STYLE_NAME_LENGTH} characters.`}
        />
        <PromptField
          value={prompt}
          onChange={(prompt) => write({ prompt })}
          disabled={isSaving}
          isInvalid={error?.promptRejected === true || isPromptTooShort}
          isRefining={refinement.isRefining}
          canRefine
          onRefine={() => void refine()}
          onRevert={previousPrompt === null ? undefined : () => revert(previousPrompt)}
          error={isPromptTooShort && `Prompt must be at least ${MIN_STYLE_PROMPT_LENGTH} characters.`}
        />
        {error?.promptRejected && <StylePromptValidationNotice message={error.message} />}
        {error && !error.promptRejected && (
          <p role="alert" className="text-danger">
            {error.message}
          </p>
        )}
        <footer className="mt-1 flex justify-end gap-2">
          {written.isEarlier && (
            <Button
              look="ghost"
              className="mr-auto"
              disabled={isSaving || refinement.isRefining}
              onClick={() => setAsksToStartOver(true)}
            >
              Start over
            </Button>
          )}
          <Button look="secondary" disabled={isSaving} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" disabled={!canSave}>
            {isSaving ? 'Creating…' : 'Create'}
          </Button>
        </footer>
      </form>
      <ConfirmDialog
        open={asksToStartOver}
        onOpenChange={setAsksToStartOver}
        title="Start over?"
        description="The name and the prompt that you have written will be discarded. This cannot be undone."
        confirmLabel="Start over"
        onConfirm={startOver}
      />
    </Dialog>
  )
}
