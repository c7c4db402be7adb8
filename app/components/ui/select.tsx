import { Check, ChevronDown } from 'lucide-react'
import { Select as Kit } from 'radix-ui'
import type { ReactNode } from 'react'

export interface SelectItem {
  value: string
  label: string
  /** A flag, a picture or an icon before the label. */
  icon?: ReactNode
  hint?: string
  /** Always stands at its end, in place of the tick of the chosen one. */
  mark?: ReactNode
  disabled?: boolean
}

interface SelectProps {
  /** One that no item has is legal: the placeholder shows, and nobody is told of a change. */
  value: string | null
  items: readonly SelectItem[]
  onChange(value: string): void
  /** For screen readers. */
  label: string
  placeholder?: string
  disabled?: boolean
  /** Draws what the button holds, in place of the chosen item and an arrow. */
  trigger?(selected: SelectItem | undefined): ReactNode
  className?: string
  /** Of the list. */
  contentClassName?: string
}

const fieldTrigger =
  'flex h-9 w-full items-center gap-2 rounded-control border border-line-strong bg-card px-3 transition-colors hover:border-ink-faint data-[state=open]:border-accent-strong disabled:opacity-50'

export function Select(props: SelectProps) {
  const { value, items, onChange, label, placeholder = 'Select…', disabled, trigger } = props
  const selected = items.find((item) => item.value === value)
  return (
    <Kit.Root
      value={selected?.value ?? ''}
      onValueChange={(next) => next && next !== value && onChange(next)}
      disabled={disabled}
    >
      <Kit.Trigger aria-label={label} className={props.className ?? fieldTrigger}>
        {trigger ? (
          trigger(selected)
        ) : (
          <>
            {selected?.icon}
            <span className={`min-w-0 flex-1 truncate text-left ${selected ? '' : 'text-ink-soft'}`}>
              {selected?.label ?? placeholder}
            </span>
            <ChevronDown className="size-4 shrink-0 text-ink-soft" aria-hidden />
          </>
        )}
      </Kit.Trigger>
      <Kit.Portal>
        <Kit.Content
          position="popper"
          sideOffset={6}
          collisionPadding={12}
          className={`z-60 max-h-[min(320px,var(--radix-select-content-available-height))] max-w-100 min-w-(--radix-select-trigger-width) animate-appear overflow-hidden rounded-card border border-line bg-card shadow-xl shadow-ink-strong/10 [--appear-duration:120ms] ${props.contentClassName ?? ''}`}
        >
          <Kit.Viewport className="p-1.5">
            {items.map((item) => (
              <Kit.Item
                key={item.value}
                value={item.value}
                disabled={item.disabled}
                className="flex min-h-8 cursor-pointer items-center gap-2.5 rounded-small px-2.5 py-1.5 outline-none data-disabled:opacity-45 data-highlighted:bg-accent-soft/60 data-[state=checked]:font-medium"
              >
                {item.icon}
                <span className="min-w-0 flex-1 wrap-anywhere">
                  <Kit.ItemText>{item.label}</Kit.ItemText>
                  {item.hint && (
                    <span className="block text-caption font-normal text-ink-soft">{item.hint}</span>
                  )}
                </span>
                {item.mark ?? (
                  <Kit.ItemIndicator>
                    <Check className="size-4 text-accent-strong" aria-hidden />
                  </Kit.ItemIndicator>
                )}
              </Kit.Item>
            ))}
          </Kit.Viewport>
        </Kit.Content>
      </Kit.Portal>
    </Kit.Root>
  )
}
