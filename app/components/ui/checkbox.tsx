import { Check } from 'lucide-react'
import { Checkbox as Kit } from 'radix-ui'

interface CheckboxProps {
  id?: string
  /** The element whose text names it, where that is more than its label. */
  labelledBy?: string
  checked: boolean
  onChange(checked: boolean): void
}

export function Checkbox({ id, labelledBy, checked, onChange }: CheckboxProps) {
  return (
    <Kit.Root
      id={id}
      aria-labelledby={labelledBy}
      checked={checked}
      onCheckedChange={(next) => onChange(next === true)}
      className="grid size-5 shrink-0 place-items-center rounded-[6px] border border-ink-faint bg-card transition-colors hover:border-ink data-[state=checked]:border-ink data-[state=checked]:bg-ink"
    >
      <Kit.Indicator>
        <Check className="size-3.5 text-white" strokeWidth={3} aria-hidden />
      </Kit.Indicator>
    </Kit.Root>
  )
}
