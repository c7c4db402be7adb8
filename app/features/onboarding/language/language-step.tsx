/*
 * Lets the user choose an input mode and an output language. The output language belongs to the
 * caller and travels through value and onChange, while the input mode is local state that changes
 * only the note beside it. The options are reduced to their labels, so the caller receives the
 * text as shown and not a language code.
 */
import { Check } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Combobox } from '../../../components/ui/combobox'
import { Select } from '../../../components/ui/select'
import { useLanguageOptions } from '../../../dictation/language/languages'
import { StepBadge } from '../frame/step-badge'
import { StepHeading } from '../frame/step-heading'

/**
 * Used as the first choice, as the value of one item and in the test that picks the note, so the
 * three stay in step.
 */
const RECOMMENDED = 'multilingual'
/**
 * Built once outside the component, so the array and its mark stay the same objects from one
 * render to the next.
 */
const INPUT_MODES = [
  { value: 'monolingual', label: 'Monolingual' },
  {
    value: RECOMMENDED,
    label: 'Multilingual',
    mark: (
      <span className="grid size-4 place-items-center rounded-full bg-success text-white">
        <Check className="size-2.5" strokeWidth={4} aria-hidden />
      </span>
    ),
  },
]

interface LanguageStepProps {
  /**
   * The text in the output field, such as the label "English".
   */
  value: string
  onChange(language: string): void
}

export function LanguageStep({ value, onChange }: LanguageStepProps) {
  // The list is mapped without a check, so the hook has to supply one from the first render on.
  const { data: options } = useLanguageOptions()
  /** This choice is not saved anywhere, because every take may mix languages. */
  const [inputMode, setInputMode] = useState(RECOMMENDED)
  return (
    <>
      <StepBadge number={3} label="Set up" />
      <StepHeading description="Speak in any language. Wembrix writes it as clear text.">
        Speak freely in 70+ languages
      </StepHeading>
      <div className="flex max-w-[640px] flex-col gap-5">
        <Row label="Input language">
          <div className="w-60">
            <Select label="Input language" value={inputMode} items={INPUT_MODES} onChange={setInputMode} />
          </div>
          {inputMode === RECOMMENDED ? (
            <span className="inline-flex animate-appear items-center gap-1 rounded-pill bg-accent-soft px-2.5 py-1 text-caption font-medium text-accent-strong">
              <Check className="size-3" strokeWidth={3} aria-hidden />
              Recommended
            </span>
          ) : (
            <span className="animate-appear text-ink-soft">(English only)</span>
          )}
        </Row>
        <Row label="Output language">
          <div className="w-60">
            <Combobox
              label="Output language"
              placeholder="Select a language"
              value={value}
              options={options.map(({ label }) => label)}
              maxLength={100}
              onChange={onChange}
            />
          </div>
        </Row>
      </div>
    </>
  )
}

/**
 * The label is a plain span and not tied to the field, so each field is given the same label again
 * for itself.
 */
const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex items-center gap-4">
    <span className="w-36 shrink-0 text-lead font-medium text-ink-strong">{label}</span>
    {children}
  </div>
)
