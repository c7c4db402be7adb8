import { Check } from 'lucide-react'
import { Checkbox as Kit } from 'radix-ui'

interface CheckboxProps {
  id?: string
  checked: boolean
  onChange(checked: boolean): void
}

export function Checkbox({ id, checked, onChange }: CheckboxProps) {
  return (
    <Kit.Root
      id={id}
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
