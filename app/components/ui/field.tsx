/*
 * Gives a one-line input and a text area the same surroundings. Both take the field's own props
 * out, settle on one id and hand it to `Frame`, which ties the label and the note to the control
 * by that id. The value is held by the caller, and its length feeds the count.
 */
import { type ComponentProps, type ReactNode, useId } from 'react'

interface FieldProps {
  label?: ReactNode
  /** A hint below the field, in whose place an error stands. */
  hint?: ReactNode
  error?: ReactNode
  /** Shows how much of the length is used. */
  showCount?: boolean
}

/**
 * Also worn by the combobox's input. Height and vertical padding are left to each control.
 */
export const inputLook =
  'w-full rounded-control border border-edge bg-card px-3 text-ink select-text outline-none transition-colors placeholder:text-ink-soft hover:border-ink-soft focus-visible:border-accent-strong focus-visible:ring-3 focus-visible:ring-accent-soft disabled:bg-paper disabled:text-ink-soft aria-invalid:border-danger aria-invalid:focus-visible:ring-danger-soft'

interface FrameProps extends FieldProps {
  id: string
  length: number
  maxLength: number | undefined
  children: ReactNode
}

/** Draws what stands around a control: its label above, then its hint or error and the count below. */
function Frame({ id, label, hint, error, showCount, length, maxLength, children }: FrameProps) {
  // An empty `error` counts as none, so the hint shows again.
  const note = error || hint
  // With only a count to show, the paragraph is still drawn, empty, and pushes the count to the
  // end of the line.
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      {label && (
        <label htmlFor={id} className="font-medium text-ink-strong">
          {label}
        </label>
      )}
      {children}
      {(note || showCount) && (
        <div className="flex gap-4 text-caption text-ink-soft">
          <p
            id={`${id}-note`}
            role={error ? 'alert' : undefined}
            className={`min-w-0 flex-1 ${error ? 'text-danger' : ''}`}
          >
            {note}
          </p>
          {showCount && <span className="tabular-nums">{maxLength ? `${length}/${maxLength}` : length}</span>}
        </div>
      )}
    </div>
  )
}

/**
 * `value` is required here, since its length is read at each drawing.
 */
type TextFieldProps = FieldProps & ComponentProps<'input'> & { value: string }

export function TextField(props: TextFieldProps) {
  const { label, hint, error, showCount, className = '', ...input } = props
  const ownId = useId()
  const id = input.id ?? ownId
  // Attributes before the spread, such as `type`, are defaults that the caller may override; those
  // after it always win. The note is referred to only when it has a text.
  return (
    <Frame {...{ id, label, hint, error, showCount }} length={input.value.length} maxLength={input.maxLength}>
      <input
        type="text"
        dir="auto"
        autoComplete="off"
        {...input}
        id={id}
        aria-invalid={Boolean(error)}
        aria-describedby={error || hint ? `${id}-note` : undefined}
        className={`h-9 ${inputLook} ${className}`}
      />
    </Frame>
  )
}

type TextAreaProps = FieldProps & ComponentProps<'textarea'> & { value: string }

export function TextArea(props: TextAreaProps) {
  const { label, hint, error, showCount, className = '', ...area } = props
  // A hook must run at every drawing, so an id is made even when the caller brings one.
  const ownId = useId()
  const id = area.id ?? ownId
  return (
    <Frame {...{ id, label, hint, error, showCount }} length={area.value.length} maxLength={area.maxLength}>
      <textarea
        rows={4}
        dir="auto"
        {...area}
        id={id}
        aria-invalid={Boolean(error)}
        aria-describedby={error || hint ? `${id}-note` : undefined}
        className={`resize-none py-2 ${inputLook} ${className}`}
      />
    </Frame>
  )
}
