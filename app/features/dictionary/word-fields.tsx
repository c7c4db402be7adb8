import { ArrowRight } from 'lucide-react'
import { inputLook } from '../../components/ui/field'
import { Switch } from '../../components/ui/switch'
import { switchMisspelling, type WordForm } from './word-form'

interface WordFieldsProps {
  form: WordForm
  onChange(form: WordForm): void
  misspellingPlaceholder: string
  wordPlaceholder: string
  autoFocus?: boolean
}

export function WordFields({
  form,
  onChange,
  misspellingPlaceholder,
  wordPlaceholder,
  autoFocus,
}: WordFieldsProps) {
  const field = (
    name: 'from' | 'to',
    label: string,
    placeholder: string,
    maxLength: number,
    width = 'flex-1',
  ) => (
    <input
      type="text"
      dir="auto"
      autoComplete="off"
      aria-label={label}
      placeholder={placeholder}
      maxLength={maxLength}
      value={form[name]}
      // biome-ignore lint/a11y/noAutofocus: somebody has just asked to edit this word.
      autoFocus={autoFocus && name === 'from'}
      onChange={(event) => onChange({ ...form, [name]: event.target.value })}
      className={`h-10 min-w-0 ${width} ${inputLook}`}
    />
  )
  if (!form.correctMisspelling) return field('from', 'Word', wordPlaceholder, 100)
  const correct = 'Correct spelling (e.g. Wembrix)'
  return (
    <>
      {field('from', 'Misspelling', misspellingPlaceholder, 200, 'flex-[1.4]')}
      <ArrowRight className="size-4 shrink-0 self-center text-ink-soft" aria-hidden />
      {field('to', correct, correct, 100)}
    </>
  )
}

interface MisspellingSwitchProps {
  id: string
  label: string
  form: WordForm
  onChange(form: WordForm): void
}

export const MisspellingSwitch = ({ id, label, form, onChange }: MisspellingSwitchProps) => (
  <label htmlFor={id} className="flex w-fit items-center gap-2.5 text-ink-soft">
    <Switch
      id={id}
      label={label}
      checked={form.correctMisspelling}
      onChange={(wanted) => onChange(switchMisspelling(form, wanted))}
    />
    {label}
  </label>
)
