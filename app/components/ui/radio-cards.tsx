import { RadioGroup } from 'radix-ui'
import type { ReactNode } from 'react'

interface RadioCardsProps<Value extends string> {
  label: string
  value: Value | null
  options: readonly { value: Value; title: ReactNode; hint?: ReactNode }[]
  onChange(value: Value): void
  className?: string
}

/** A choice among a few things, each of which has a card of its own. */
export function RadioCards<Value extends string>(props: RadioCardsProps<Value>) {
  const { label, value, options, onChange, className = 'grid gap-2' } = props
  return (
    <RadioGroup.Root
      aria-label={label}
      value={value}
      onValueChange={(next) => onChange(next as Value)}
      className={className}
    >
      {options.map(({ value: option, title, hint }) => (
        <RadioGroup.Item
          key={option}
          value={option}
          className="flex items-center gap-3 rounded-card border border-line-strong bg-card p-3.5 text-left transition-colors hover:border-ink-faint data-[state=checked]:border-accent-strong data-[state=checked]:bg-accent-soft/25"
        >
          <span className="min-w-0 flex-1">
            <span className="block font-medium text-ink-strong">{title}</span>
            {hint && <span className="mt-0.5 block text-caption text-ink-soft">{hint}</span>}
          </span>
          <span className="grid size-4.5 shrink-0 place-items-center rounded-pill border border-edge">
            <RadioGroup.Indicator className="size-2.5 rounded-pill bg-accent-strong" />
          </span>
        </RadioGroup.Item>
      ))}
    </RadioGroup.Root>
  )
}
