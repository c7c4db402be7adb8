import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { deferred } from '../deferred'
import { useOpener } from './opener'
import type { SelectItem } from './select-item'

const SelectWithList = deferred(async () => (await import('./select-with-list')).SelectWithList)

interface SelectProps {
  /**
   * The value of the chosen item. It may be one that no item has: then the placeholder shows, and nobody is told of a
   * change.
   */
  value: string | null
  items: readonly SelectItem[]
  onChange(value: string): void
  /** The control's name for screen readers. */
  label: string
  placeholder?: string
  disabled?: boolean
  /** Draws what the button holds, in place of the chosen item and an arrow. */
  trigger?(selected: SelectItem | undefined): ReactNode
  className?: string
  /** The classes of the list. */
  contentClassName?: string
}

const fieldLook =
  'flex h-9 w-full items-center gap-2 rounded-control border border-edge bg-card px-3 transition-colors hover:border-ink-soft data-[state=open]:border-accent-strong disabled:opacity-50'

export function Select(props: SelectProps) {
  const { value, items, onChange, label, placeholder = 'Select…', disabled, trigger } = props
  const { isUsed, button, standIn } = useOpener(SelectWithList.load)
  const selected = items.find((item) => item.value === value)
  const look = {
    'aria-label': label,
    disabled,
    className: props.className ?? fieldLook,
    children: trigger ? (
      trigger(selected)
    ) : (
      <>
        {selected?.icon}
        <span className={`min-w-0 flex-1 truncate text-left ${selected ? '' : 'text-ink-soft'}`}>
          {selected?.label ?? placeholder}
        </span>
        <ChevronDown className="size-4 shrink-0 text-ink-soft" aria-hidden />
      </>
    ),
  }
  if (!isUsed) return <button type="button" role="combobox" aria-expanded={false} {...look} {...standIn} />
  return (
    <SelectWithList
      value={selected?.value ?? ''}
      items={items}
      onChange={(next) => next && next !== value && onChange(next)}
      button={{ ...look, ref: button }}
      className={props.contentClassName}
    />
  )
}
