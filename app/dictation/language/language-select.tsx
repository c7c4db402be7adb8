import { Check, ChevronDown, Globe } from 'lucide-react'
import { Select } from 'radix-ui'
import { Tooltip } from '../../components/ui/tooltip'
import { findLanguageOption, useLanguageOptions } from './languages'

interface LanguageSelectProps {
  value: string
  onChange(value: string): void
  disabled?: boolean
  variant?: 'pill' | 'field'
  tooltip?: string
  triggerClassName?: string
  contentClassName?: string
}

const shapes = {
  pill: 'h-7 min-w-9 justify-center gap-1.5 px-2.5 rounded-pill text-caption font-medium',
  field: 'h-9 w-full gap-2 rounded-control px-3',
}

export function LanguageSelect(props: LanguageSelectProps) {
  const { value, onChange, disabled, variant = 'pill', tooltip } = props
  const { data: options } = useLanguageOptions()
  const selected = findLanguageOption(options, value)
  const label = selected?.label ?? value

  return (
    <Select.Root value={selected?.value ?? value} onValueChange={onChange} disabled={disabled}>
      <Tooltip text={tooltip}>
        <Select.Trigger
          aria-label="Select language"
          className={`flex items-center border border-line-strong bg-card transition-colors hover:border-ink-faint disabled:opacity-50 ${shapes[variant]} ${props.triggerClassName ?? ''}`}
        >
          {selected ? selected.flag : variant === 'pill' && <Globe className="size-3.5" aria-hidden />}
          {variant === 'pill' ? (
            label && <span>{label.toUpperCase().slice(0, 2)}</span>
          ) : (
            <>
              <span className="min-w-0 flex-1 truncate text-left">{label}</span>
              <ChevronDown className="size-4 shrink-0 text-ink-soft" aria-hidden />
            </>
          )}
        </Select.Trigger>
      </Tooltip>
      <Select.Portal>
        <Select.Content
          position="popper"
          sideOffset={6}
          collisionPadding={12}
          className={`z-60 max-h-80 min-w-48 animate-appear overflow-hidden rounded-card border border-line bg-card shadow-xl shadow-ink-strong/10 [--appear-duration:120ms] ${props.contentClassName ?? ''}`}
        >
          <Select.Viewport className="p-1.5">
            {options.map((option) => (
              <Select.Item
                key={option.value}
                value={option.value}
                className="flex h-8 cursor-pointer items-center gap-2.5 rounded-small px-2.5 capitalize outline-none data-highlighted:bg-accent-soft data-[state=checked]:font-medium"
              >
                <span aria-hidden>{option.flag}</span>
                <Select.ItemText>{option.label}</Select.ItemText>
                <Select.ItemIndicator className="ml-auto">
                  <Check className="size-4 text-accent-strong" aria-hidden />
                </Select.ItemIndicator>
              </Select.Item>
            ))}
          </Select.Viewport>
        </Select.Content>
      </Select.Portal>
    </Select.Root>
  )
}
