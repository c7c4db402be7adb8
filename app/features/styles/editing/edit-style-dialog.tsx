/*
 * Edits the name and prompt of a style, and offers refining, sharing, deleting and reverting it
 * where the style allows that. The text and the notes about it come from useDraft, which ties them
 * to the uid of the style, while the writes go through useToneWrites. Saving or reverting can end
 * with a different style; the draft is then forgotten and onMove tells the owner which uid to show
 * next. Answers may arrive after such a move, so a refined prompt is taken over only if its style
 * is still shown. Deleting and reverting wait for a confirmation first.
 */
import { RotateCcw, Trash2, Undo2 } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { toUserMessage } from '../../../api/errors'
import { TonePromptValidationError } from '../../../api/tones/client'
import { ConfirmDialog } from '../../../components/confirm-dialog'
import { Button } from '../../../components/ui/button'
import { Dialog } from '../../../components/ui/dialog'
import { showErrorToast, showSuccessToast } from '../../../components/ui/toasts'
import { canShareStyle } from '../sharing/can-share'
import { ShareStyleButton } from '../sharing/share-style-button'
import { useDraft } from './draft'
import { NameField } from './name-field'
import { PromptField } from './prompt-field'
import { useStyleRefinement } from './refinement'
import { canDelete, findProblem, isCopyOfDefault, isToneDirty } from './tone-edit'
import { useToneWrites } from './use-tone-writes'
import { StylePromptValidationNotice } from './validation-notice'

const SAVE_FAILED = "Couldn't save your changes. Please try again."
/**
 * The HTTP statuses that remove() tells apart from other failures.
 */
const STILL_ASSIGNED = 409
const GONE = 404

interface EditStyleDialogProps {
  tone: ToneWithApps
  tones: readonly ToneWithApps[]
  /** Whether the style is an untouched copy of a template: removing it loses nothing. */
  returnsToTemplate: boolean
  /**
   * Called when the dialog is to go on with another style: with the copy that was made, or with the default style that
   * came back.
   */
  onMove(uid: string): void
  onClose(): void
}

export function EditStyleDialog(props: EditStyleDialogProps) {
  const { tone, tones, returnsToTemplate, onMove, onClose } = props
  const writes = useToneWrites()
  const { written, notes, edit, change, changeIfShown } = useDraft(tone)
  const refinement = useStyleRefinement({ context: 'edit', object_id: tone.uid, object_label: tone.label })
  const [isSaving, setSaving] = useState(false)
  const [isDeleting, setDeleting] = useState(false)
  // Which confirmation is open. One value for both means that they cannot be open together.
  const [question, setQuestion] = useState<'delete' | 'revert' | null>(null)

  // Saves the draft. Problems that can be found here end in a toast before anything is sent; a
  // refusal of the prompt by the backend becomes a note beside the field and not a toast.
  async function save(event: FormEvent): Promise<void> {
    event.preventDefault()
    const problem = findProblem(tone, edit, tones)
    if (problem) return showErrorToast(problem)
    setSaving(true)
    // Without blanks around it, as it will be saved: what was written stays until the list shows that.
    change({ label: edit.label.trim(), prompt: edit.prompt.trim() }, { rejection: undefined })
    try {
      // The callback runs when the save produces a copy with a uid of its own. The draft under the
      // old uid is dropped before the dialog moves on, or the original style would still seem to
      // have unsaved changes.
      await writes.save(tone, edit, (copyUid) => {
        written.forget()
        onMove(copyUid)
      })
      showSuccessToast('Style saved')
    } catch (error) {
      // The empty text leaves the draft alone and records just the reason, which marks the prompt
      // as invalid until it is edited.
      if (error instanceof TonePromptValidationError) change({}, { rejection: error.message })
      else showErrorToast(toUserMessage(error, SAVE_FAILED))
    } finally {
      // Needed after a success too, because the dialog may stay mounted and go on with the copy.
      setSaving(false)
    }
  }

  // Sends the trimmed prompt and remembers it as the one to go back to. The answer can take a
  // while, and the dialog may show another style or be closed by then.
  async function refine(): Promise<void> {
    const prompt = edit.prompt.trim()
    try {
      const refined = await refinement.refine(prompt)
      if (refined === null) return
      // Gives false if the style is no longer shown. The text is then dropped, and no toast speaks
      // of a refinement that the user cannot see.
      const isShown = changeIfShown({ prompt: refined }, { previousPrompt: prompt, rejection: undefined })
      if (isShown) showSuccessToast('Prompt refined')
    } catch (error) {
      showErrorToast(toUserMessage(error, "Couldn't enhance this prompt. Please try again."))
    }
  }

  function undoRefinement(previousPrompt: string): void {
    // The keys are set to undefined on purpose. New notes are spread over the present ones, so a
    // key that is left out would keep its old value.
    change({ prompt: previousPrompt }, { previousPrompt: undefined, rejection: undefined })
    refinement.reportUndone()
  }

  /** Shows what is saved in place of what was written. The button beside the prompt brings that back. */
  function showSaved(): void {
    written.forget()
    // The edit still holds the written text here, as it belongs to the render before the draft was
    // forgotten. If just the name had been changed, there is no prompt to bring back, and no note
    // is made.
    if (edit.prompt !== tone.description) change({}, { previousPrompt: edit.prompt })
  }

  /**
   * Deletes the style. The dialog may be closed meanwhile; it closes by itself when the style is gone from the list.
   */
  async function remove(): Promise<void> {
    setDeleting(true)
    try {
      await writes.remove(tone, returnsToTemplate)
      // Dropped after the deletion has succeeded, so that a refused one, for instance for a style
      // still assigned to apps, leaves the unsaved text in place.
      written.forget()
      if (returnsToTemplate) showSuccessToast('Style moved back to Templates. You can add it again anytime.')
    } catch (error) {
      // Read with care, since anything can be thrown, even null. Without a status the general
      // message is used.
      const status = (error as { statusCode?: number } | null)?.statusCode
      // It was deleted on another device, and leaves the list here as well.
      if (status === GONE) return
      showErrorToast(
        status === STILL_ASSIGNED
          ? 'This style is assigned to one or more apps. Unassign it from those apps first.'
          : toUserMessage(error, "Couldn't delete this style. Please try again."),
      )
      // Reset after a refusal alone. After a success, or when the style was gone already, the
      // buttons stay disabled until the dialog goes, so a second deletion cannot be started.
      setDeleting(false)
    }
  }

  async function revert(): Promise<void> {
    setSaving(true)
    try {
      // The answer may be empty. The dialog then stays with the style it shows; otherwise it moves
      // to the returned uid.
      const originalUid = await writes.revert(tone)
      written.forget()
      if (originalUid) onMove(originalUid)
      showSuccessToast('Reverted to the default style')
    } catch (error) {
      showErrorToast(toUserMessage(error, "Couldn't restore the default style. Please try again."))
    } finally {
      setSaving(false)
    }
  }

  // Covers the actions that must not overlap. Cancel and the dialog itself look at isSaving alone,
  // so the dialog can be closed during a deletion but not during a save.
  const isBusy = isSaving || isDeleting
  const isDirty = isToneDirty(tone, edit)
  return (
    <Dialog
      title="Edit Style"
      hideTitle
      onClose={onClose}
      busy={isSaving}
      closeButton={false}
      className="h-fit w-[560px] overflow-y-auto p-6"
    >
      <form
        data-unsaved={written.isUnsaved}
        onSubmit={(event) => void save(event)}
        className="flex flex-col gap-4"
      >
        <NameField
          label="Style Name"
          value={edit.label}
          onChange={(label) => change({ label })}
          disabled={isSaving}
        />
        <PromptField
          autoFocus
          value={edit.prompt}
          onChange={(prompt) => change({ prompt }, { rejection: undefined })}
          disabled={isSaving}
          isInvalid={notes.rejection !== undefined}
          isRefining={refinement.isRefining}
          canRefine={edit.prompt.trim() !== ''}
          onRefine={() => void refine()}
          onRevert={
            notes.previousPrompt === undefined ? undefined : () => undoRefinement(notes.previousPrompt!)
          }
        />
        {notes.rejection !== undefined && <StylePromptValidationNotice message={notes.rejection} />}
        {isDirty && (written.isEarlier || written.isOutdated) && (
          <p role="status" className="flex items-center justify-between gap-3 text-ink-soft">
            {written.isOutdated
              ? 'This style has been changed since you wrote this.'
              : "You haven't saved these changes yet."}
            <Button look="secondary" size="small" disabled={isBusy} onClick={showSaved}>
              Show what is saved
            </Button>
          </p>
        )}
        <footer className="mt-1 flex items-center gap-2">
          {canDelete(tone) && (
            <Button
              look="ghost"
              disabled={isBusy}
              onClick={() => setQuestion('delete')}
              className={returnsToTemplate ? '' : 'text-danger! hover:bg-danger-soft!'}
            >
              {returnsToTemplate ? (
                <Undo2 className="size-4" aria-hidden />
              ) : (
                <Trash2 className="size-4" aria-hidden />
              )}
              {returnsToTemplate ? 'Move Back to Template' : 'Delete'}
            </Button>
          )}
          <span className="flex-1" />
          {canShareStyle(tone, returnsToTemplate) && (
            <ShareStyleButton tone={tone} variant="full" disabled={isBusy} />
          )}
          {isCopyOfDefault(tone) && (
            <Button look="secondary" disabled={isBusy} onClick={() => setQuestion('revert')}>
              <RotateCcw className="size-4" aria-hidden />
              Revert
            </Button>
          )}
          <Button look="secondary" disabled={isSaving} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" disabled={isBusy || !isDirty}>
            {isSaving ? 'Saving…' : 'Save'}
          </Button>
        </footer>
      </form>
      <ConfirmDialog
        open={question === 'delete'}
        onOpenChange={() => setQuestion(null)}
        {...removalQuestion(tone.label, returnsToTemplate)}
        onConfirm={() => void remove()}
      />
      <ConfirmDialog
        open={question === 'revert'}
        onOpenChange={() => setQuestion(null)}
        title={`Revert "${tone.label}" to the default style?`}
        description="Your edits to this style will be discarded and the original prompt restored. This cannot be undone."
        confirmLabel="Revert"
        onConfirm={() => void revert()}
      />
    </Dialog>
  )
}

/**
 * The wording of the removal dialog, spread into its props. The deleting variant sets neither
 * confirmLabel nor destructive, so the defaults of ConfirmDialog apply to it.
 */
const removalQuestion = (label: string, returnsToTemplate: boolean) =>
  returnsToTemplate
    ? {
        title: `Move "${label}" back to Templates?`,
        description:
          'This removes the style from your library, and it will no longer appear while dictating. The template stays in the Templates tab, so you can add it again anytime.',
        confirmLabel: 'Move Back to Template',
        destructive: false,
      }
    : {
        title: `Delete "${label}"?`,
        description:
          'This removes the style from your library, and it will no longer appear while dictating. This cannot be undone.',
      }
