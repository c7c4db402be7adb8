/*
 * Replaces a dictionary row with a form for changing its entry. The draft lives here and reaches
 * the parent only on save, so cancelling simply discards it. The parent decides when the row
 * closes, which lets a refused save keep the typed text.
 */
import { type FormEvent, useState } from 'react'
import type { DictionaryEntry } from '../../../shared/dictionary/entries'
import { Button } from '../../components/ui/button'
import { MisspellingSwitch, WordFields } from './word-fields'
import { formOf, readWord, type WordForm } from './word-form'

interface EditWordRowProps {
  entry: DictionaryEntry
  isPending: boolean
  onSave(form: WordForm): void
  onCancel(): void
}

export function EditWordRow({ entry, isPending, onSave, onCancel }: EditWordRowProps) {
  // Read from the entry once, on mount, so a refreshed list does not overwrite what is being
  // typed.
  const [form, setForm] = useState(() => formOf(entry))
  // Unlike the bar for new words, this form waits for its request, so pressing Enter twice does
  // not save twice.
  const isReady = readWord(form) !== null && !isPending
  function submit(event: FormEvent): void {
    event.preventDefault()
    if (isReady) onSave(form)
  }
  // Flipping the switch changes the key of WordFields, which mounts the fields anew so that
  // autoFocus applies again. Escape is caught on the form and works from any control in it, except
  // during a save.
  return (
    <li className="bg-paper/60 px-4 py-3">
      <form
        onSubmit={submit}
        onKeyDown={({ key }) => key === 'Escape' && !isPending && onCancel()}
        className="space-y-3"
      >
        <div className="flex gap-2">
          <WordFields
            key={String(form.correctMisspelling)}
            form={form}
            onChange={setForm}
            misspellingPlaceholder="Misspelling(s)"
            wordPlaceholder="Word"
            autoFocus
          />
        </div>
        <div className="flex items-center gap-2">
          <MisspellingSwitch
            id={`add-misspelling-${entry.uid}`}
            label="Add misspelling"
            form={form}
            onChange={setForm}
          />
          <span className="flex-1" />
          <Button look="ghost" size="small" disabled={isPending} onClick={onCancel}>
            Cancel
          </Button>
          <Button type="submit" size="small" disabled={!isReady}>
            {isPending ? 'Saving…' : 'Save'}
          </Button>
        </div>
      </form>
    </li>
  )
}
