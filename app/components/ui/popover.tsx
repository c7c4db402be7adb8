import { Popover as Kit } from 'radix-ui'
import type { ComponentProps, ReactNode, RefObject } from 'react'

interface PopoverProps {
  /** The popover's name for screen readers. */
  label: string
  /** The button that opens the popover. */
  trigger: ReactNode
  open?: boolean
  onOpenChange?(open: boolean): void
  align?: ComponentProps<typeof Kit.Content>['align']
  /** The element that takes the keyboard at first, where that is not the first control. */
  initialFocus?: RefObject<HTMLElement | null>
  children: ReactNode
}

export function Popover(props: PopoverProps) {
  const { label, trigger, open, onOpenChange, align, initialFocus, children } = props
  return (
    <Kit.Root open={open} onOpenChange={onOpenChange}>
      <Kit.Trigger asChild>{trigger}</Kit.Trigger>
      <Kit.Portal>
        <Kit.Content
          aria-label={label}
          align={align}
          sideOffset={6}
          collisionPadding={12}
          onOpenAutoFocus={(event) => {
            if (!initialFocus?.current) return
            event.preventDefault()
            initialFocus.current.focus()
          }}
          className="z-60 animate-appear rounded-card border border-line bg-card p-4 shadow-xl shadow-ink-strong/10 outline-none [--appear-duration:120ms]"
        >
          {children}
        </Kit.Content>
      </Kit.Portal>
    </Kit.Root>
  )
}
