/*
 * Draws a row of radio buttons, of which at most one is checked. The caller owns the chosen id: a
 * click only reports the new one through the callback, and the row shows it once the caller has
 * passed it back as the value.
 */
import { RadioGroup } from 'radix-ui'

interface SegmentedProps<Id extends string> {
  label: string
  options: readonly { id: Id; label: string; disabled?: boolean }[]
  /** The option that is chosen; null when none is. */
  value: Id | null
  onChange(id: Id): void
}

/** A choice among a few short words, side by side. */
export function Segmented<Id extends string>({ label, options, value, onChange }: SegmentedProps<Id>) {
  // Radix hands back a plain string. The cast to Id holds because the items take their values from
  // the ids of the options.
  return (
    <RadioGroup.Root
      aria-label={label}
      value={value}
      onValueChange={(id) => onChange(id as Id)}
      orientation="horizontal"
      className="flex gap-1 rounded-[14px] bg-ink/5 p-1"
    >
      {options.map((option) => (
        <RadioGroup.Item
          key={option.id}
          value={option.id}
          disabled={option.disabled}
          className="h-8 flex-1 rounded-control px-3 font-medium whitespace-nowrap text-ink-soft transition-colors not-disabled:hover:text-ink disabled:opacity-40 data-[state=checked]:bg-card data-[state=checked]:text-ink-strong data-[state=checked]:shadow-sm data-[state=checked]:ring-1 data-[state=checked]:shadow-ink/5 data-[state=checked]:ring-line"
        >
          {option.label}
        </RadioGroup.Item>
      ))}
    </RadioGroup.Root>
  )
}
