/*
 * Renders a list of items through Radix's accordion, which itself remembers which one is open; the
 * caller is only told of changes. Radix marks each trigger and content with `data-state`, and the
 * styles turn the arrow and run the fold and unfold animations from that mark.
 */
import { ChevronDown } from 'lucide-react'
import { Accordion as Kit } from 'radix-ui'
import type { ReactNode } from 'react'

interface AccordionProps {
  /**
   * `value` identifies the item to React and to Radix, so no two items may share one.
   */
  items: readonly { value: string; title: ReactNode; content: ReactNode }[]
  /**
   * Gets the `value` of the item that was opened, or an empty string when the open one is folded.
   */
  onChange?(value: string): void
  disabled?: boolean
}

/** A list of headings with texts below them, of which one is open at a time, or none. */
export function Accordion({ items, onChange, disabled }: AccordionProps) {
  return (
    <Kit.Root
      type="single"
      collapsible
      onValueChange={onChange}
      disabled={disabled}
      className="divide-y divide-line rounded-card border border-line bg-card"
    >
      {items.map(({ value, title, content }) => (
        <Kit.Item key={value} value={value}>
          <Kit.Header>
            <Kit.Trigger className="group flex w-full items-center gap-3 px-4 py-3.5 text-left font-medium text-ink-strong">
              <span className="min-w-0 flex-1">{title}</span>
              <ChevronDown
                className="size-4 shrink-0 text-ink-soft transition-transform duration-200 group-data-[state=open]:rotate-180"
                aria-hidden
              />
            </Kit.Trigger>
          </Kit.Header>
          <Kit.Content className="overflow-hidden data-[state=closed]:animate-fold data-[state=open]:animate-unfold">
            <div className="px-4 pb-4 text-ink-soft">{content}</div>
          </Kit.Content>
        </Kit.Item>
      ))}
    </Kit.Root>
  )
}
