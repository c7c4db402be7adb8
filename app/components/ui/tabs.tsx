import { Tabs as Kit } from 'radix-ui'
import { type ReactNode, useId } from 'react'
import { TravellingPill } from '../travelling-pill'

interface TabsProps<Value extends string> {
  label: string
  value: Value
  onChange(value: Value): void
  tabs: readonly { value: Value; label: ReactNode }[]
  /** What else stands in the row of the tabs. */
  beside?: ReactNode
  /** The content of the tab that is shown. */
  children: ReactNode
  className?: string
}

export function Tabs<Value extends string>(props: TabsProps<Value>) {
  const { label, value, onChange, tabs, beside, children, className } = props
  const pillId = useId()
  const list = (
    <Kit.List data-own-text="" aria-label={label} className="inline-flex gap-1 rounded-[14px] bg-ink/5 p-1">
      {tabs.map((tab) => (
        <Kit.Trigger
          key={tab.value}
          value={tab.value}
          className="relative h-8 rounded-control px-4 font-medium whitespace-nowrap text-ink-soft transition-colors hover:text-ink data-[state=active]:text-ink-strong"
        >
          {tab.value === value && <TravellingPill layoutId={pillId} bar={false} />}
          <span className="relative">{tab.label}</span>
        </Kit.Trigger>
      ))}
    </Kit.List>
  )
  return (
    <Kit.Root value={value} onValueChange={(next) => onChange(next as Value)} className={className}>
      {beside ? (
        <div className="flex flex-wrap items-center gap-3">
          {list}
          {beside}
        </div>
      ) : (
        list
      )}
      <Kit.Content value={value} className="rounded-card outline-offset-4">
        {children}
      </Kit.Content>
    </Kit.Root>
  )
}
