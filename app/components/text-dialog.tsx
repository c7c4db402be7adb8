import { type FormEvent, useState } from 'react'
import { Button } from './ui/button'
import { Dialog } from './ui/dialog'
import { TextField } from './ui/field'

interface TextDialogProps {
  title: string
  defaultValue?: string
  /** Called with the text as it was typed, which may be empty, or with null when the user has thought better of it. */
  onAnswer(text: string | null): void
}

/** Asks for one line of text. The web view has no prompt of its own. */
export function TextDialog({ title, defaultValue = '', onAnswer }: TextDialogProps) {
  const [text, setText] = useState(defaultValue)
  function submit(event: FormEvent): void {
    event.preventDefault()
    onAnswer(text)
  }
  return (
    <Dialog title={title} onClose={() => onAnswer(null)}>
      <form onSubmit={submit} className="mt-4">
        <TextField aria-label={title} value={text} onChange={(event) => setText(event.target.value)} />
        <footer className="mt-6 flex justify-end gap-2">
          <Button look="secondary" onClick={() => onAnswer(null)}>
            Cancel
          </Button>
          <Button type="submit">OK</Button>
        </footer>
      </form>
    </Dialog>
  )
}
