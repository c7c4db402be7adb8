/*
 * Holds the parts that a support form is built from: the frame with its submit button, the mark
 * for optional fields, a labelled select and the thanks that follow. The frame keeps no values
 * itself; the page passes its fields as children and is called on submit. While a form is being
 * sent, its fieldset is disabled, which locks the fields and the button together and so prevents a
 * second submit.
 */
import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useEffect, useRef } from 'react'
import { useUserProfile } from '../../api/account/hooks'
import { Button } from '../../components/ui/button'
import { Select } from '../../components/ui/select'
import type { SelectItem } from '../../components/ui/select-item'

interface SupportFormProps {
  intro: string
  /**
   * Goes into the DOM as the form's `data-unsaved` attribute; the form itself does not act on it.
   */
  isUnsaved: boolean
  isSending: boolean
  /**
   * Called without any check of the fields, as `noValidate` turns off the browser's own, so the
   * page has to check them.
   */
  onSubmit(): void
  children: ReactNode
}

export const SupportForm = ({ intro, isUnsaved, isSending, onSubmit, children }: SupportFormProps) => (
  <form
    noValidate
    data-unsaved={isUnsaved}
    onSubmit={(event) => {
      // Without this the browser would submit the form itself and load a new page, which loses the
      // React state.
      event.preventDefault()
      onSubmit()
    }}
  >
    <fieldset disabled={isSending} className="flex min-w-0 flex-col gap-4">
      <p className="pr-10 text-ink-soft">{intro}</p>
      {children}
      <Button type="submit" className="min-w-28 self-start">
        {isSending ? 'Sending…' : 'Submit'}
      </Button>
    </fieldset>
  </form>
)

export const Optional = ({ children }: { children: ReactNode }) => (
  <>
    {children} <span className="font-normal text-ink-soft">(optional)</span>
  </>
)

interface ChoiceProps<Value extends string> {
  label: string
  placeholder: string
  value: Value | null
  /**
   * Ties the value of each item to `Value`, which the cast in `Choice` relies on.
   */
  items: readonly (SelectItem & { value: Value })[]
  hint?: string
  onChange(value: Value): void
}

export function Choice<Value extends string>(props: ChoiceProps<Value>) {
  const { label, placeholder, value, items, hint, onChange } = props
  return (
    <div className="flex flex-col gap-1.5">
      <p className="font-medium text-ink-strong">{label}</p>
      <Select
        label={label}
        placeholder={placeholder}
        value={value}
        items={items}
        onChange={(next) => onChange(next as Value)}
      />
      {hint && <p className="text-caption text-ink-soft">{hint}</p>}
    </div>
  )
}

interface ThanksProps {
  icon: LucideIcon
  heading: string
  text: string
  again: string
  onAgain(): void
}

/** Thanks the user, in the place of the form that was sent. */
export function Thanks({ icon: Icon, heading, text, again, onAgain }: ThanksProps) {
  // While the profile is loading, or when its email is empty, the sentence says "your account
  // email" instead.
  const { data: profile } = useUserProfile()
  const button = useRef<HTMLButtonElement>(null)
  // The button that was pressed is gone with the form, so this one takes the keyboard.
  useEffect(() => button.current?.focus(), [])
  return (
    <div role="status" className="m-auto flex max-w-[380px] animate-appear flex-col items-center text-center">
      <span className="grid size-14 place-items-center rounded-full bg-accent-soft text-accent-strong">
        <Icon className="size-6" aria-hidden />
      </span>
      <h2 className="mt-5 text-title font-semibold text-ink-strong">{heading}</h2>
      <p className="mt-2 text-balance break-words text-ink-soft">
        {text} We may follow up at {profile?.email || 'your account email'}.
      </p>
      <Button ref={button} look="secondary" className="mt-6" onClick={onAgain}>
        {again}
      </Button>
    </div>
  )
}
