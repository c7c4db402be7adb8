import { Check, Minus } from 'lucide-react'
import { Checkbox as Kit } from 'radix-ui'

interface CheckboxProps {
  id?: string
  label?: string
  /** The id of the element whose text names the box, where that is more than its label. */
  labelledBy?: string
  /** Whether the box is checked; "mixed" when some of what it stands for is chosen. */
  checked: boolean | 'mixed'
  onChange(checked: boolean): void
  disabled?: boolean
}

export function Checkbox({ id, label, labelledBy, checked, onChange, disabled }: CheckboxProps) {
  const Mark = checked === 'mixed' ? Minus : Check
  return (
    <Kit.Root
      id={id}
      aria-label={label}
      aria-labelledby={labelledBy}
      checked={checked === 'mixed' ? 'indeterminate' : checked}
      onCheckedChange={(next) => onChange(next === true)}
      disabled={disabled}
      // The area that can be pressed is larger than the box.
      className="relative grid size-5 shrink-0 place-items-center rounded-[6px] border border-edge bg-card transition-colors hover:border-ink disabled:opacity-45 before:absolute before:-inset-1.5 data-[state=checked]:border-ink data-[state=checked]:bg-ink data-[state=indeterminate]:border-ink data-[state=indeterminate]:bg-ink"
    >
      <Kit.Indicator>
        <Mark className="size-3.5 text-white" strokeWidth={3} aria-hidden />
      </Kit.Indicator>
    </Kit.Root>
  )
}
