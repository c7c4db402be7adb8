import { ChevronDown, Globe } from 'lucide-react'
import { Select } from '../../components/ui/select'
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
    <Tooltip text={tooltip}>
      <span className={variant === 'field' ? 'block' : 'rounded-pill'}>
        <Select
          label="Select language"
          value={selected?.value ?? null}
          items={options.map(({ flag, ...option }) => ({ ...option, icon: <span aria-hidden>{flag}</span> }))}
          onChange={onChange}
          disabled={disabled}
          className={`flex items-center border border-edge bg-card transition-colors hover:border-ink-soft disabled:opacity-50 ${shapes[variant]} ${props.triggerClassName ?? ''}`}
          contentClassName={`capitalize ${props.contentClassName ?? 'min-w-48'}`}
          trigger={() => (
            <>
              {selected ? selected.flag : variant === 'pill' && <Globe className="size-3.5" aria-hidden />}
              {variant === 'pill' ? (
                label && <span>{label.toUpperCase().slice(0, 2)}</span>
              ) : (
                <>
                  <span className="min-w-0 flex-1 truncate text-left">{label}</span>
                  <ChevronDown className="size-4 shrink-0 text-ink-soft" aria-hidden />
                </>
              )}
            </>
          )}
        />
      </span>
    </Tooltip>
  )
}
