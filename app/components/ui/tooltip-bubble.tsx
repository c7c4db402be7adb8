import { Portal } from 'radix-ui'
import { Popper } from 'radix-ui/internal'
import type { ComponentProps, ReactNode, RefObject } from 'react'

export type Side = ComponentProps<typeof Popper.Content>['side']

export interface TooltipBubbleProps {
  id: string
  /** The element that it explains. */
  of: RefObject<HTMLElement | null>
  side: Side
  children: ReactNode
}

export const TooltipBubble = ({ id, of, side, children }: TooltipBubbleProps) => (
  <Popper.Root>
    <Popper.Anchor virtualRef={of as RefObject<HTMLElement>} />
    <Portal.Root asChild>
      <Popper.Content
        id={id}
        role="tooltip"
        side={side}
        sideOffset={6}
        collisionPadding={8}
        className="pointer-events-none z-60 max-w-80 animate-appear text-balance rounded-small bg-ink-strong ring-1 ring-white/15 px-2.5 py-1.5 text-caption font-medium text-paper shadow-lg [--appear-duration:120ms]"
      >
        {children}
      </Popper.Content>
    </Portal.Root>
  </Popper.Root>
)
