/*
 * Draws the form for adding a word, with its fields, its button and the switch for misspellings.
 * The form's content belongs to the parent: edits go up through onFormChange, and a submit only
 * signals that the content is ready to be read.
 */
import type { FormEvent } from 'react'
import { Button } from '../../components/ui/button'
import { MisspellingSwitch, WordFields } from './word-fields'
import { readWord, type WordForm } from './word-form'

interface AddWordBarProps {
  form: WordForm
  isPending: boolean
  onFormChange(form: WordForm): void
  onSubmit(): void
}

export function AddWordBar({ form, isPending, onFormChange, onSubmit }: AddWordBarProps) {
  // A pending request does not block the next word. The parent empties the form on submit, so the
  // button reads "Adding…" until the fields hold a valid word again, then "Add".
  const isReady = readWord(form) !== null
  function submit(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault()
    // Submit events need not come from the button, so its disabled state alone does not keep an
    // incomplete word back.
    if (!isReady) return
    // The next word will be typed into the first field, and what had the keyboard may be gone by then.
    event.currentTarget.querySelector('input')?.focus()
    onSubmit()
  }
  return (
    <form
      data-tour-target="dictionary-add-word"
      onSubmit={submit}
      className="rounded-card border border-line p-4"
    >
      <div className="flex gap-2">
        <WordFields
          form={form}
          onChange={onFormChange}
          misspellingPlaceholder="Misspelling(s) - (e.g Wembrik, Wembrex, Wembrit)"
          wordPlaceholder="Add a word or name (e.g. Wembrix)"
        />
        <Button
          type="submit"
          disabled={!isReady}
          data-tour-target="dictionary-add-word-button"
          className="h-10"
        >
          {isPending && !isReady ? 'Adding…' : 'Add'}
        </Button>
      </div>
      <div className="mt-3">
        <MisspellingSwitch
          id="correct-misspellings"
          label="Correct misspellings"
          form={form}
          onChange={onFormChange}
        />
      </div>
    </form>
  )
}
