import { Tooltip as Kit } from 'radix-ui'
import { type ComponentProps, type ReactNode, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'

interface TooltipProps {
  /** The tooltip's text. Without one it never opens. */
  text?: ReactNode
  side?: ComponentProps<typeof Kit.Content>['side']
  /** How long somebody must point at the control, in milliseconds. */
  delay?: number
  /**
   * Whether the tooltip is shown at once, and while the page scrolls. It goes when this no longer holds, if not
   * before.
   */
  startOpen?: boolean
  children: ReactNode
}

/**
 * Explains the control that it holds. A disabled button is told of no pointer: wrap it in an element of its own to
 * explain why it is disabled.
 */
export function Tooltip({ text, side = 'bottom', delay = 400, startOpen = false, children }: TooltipProps) {
  const [isOpen, setOpen] = useState(startOpen)
  /**
   * Whether the control was pressed since the pointer came. Then no tooltip shows, neither below the control's menu nor
   * when that gives the focus back.
   */
  const isPressed = useRef(false)
  useEffect(() => (startOpen ? () => setOpen(false) : undefined), [startOpen])
  useEffect(() => {
    if (!isOpen) return
    // The tooltip is gone before anything else hears of the key, so that Escape still reaches the dialog below.
    const close = ({ key }: KeyboardEvent) => key === 'Escape' && flushSync(() => setOpen(false))
    window.addEventListener('keydown', close, true)
    return () => window.removeEventListener('keydown', close, true)
  }, [isOpen])
  return (
    <Kit.Provider delayDuration={delay} disableHoverableContent>
      <Kit.Root
        open={Boolean(text) && isOpen}
        onOpenChange={(open) => {
          if (startOpen && window.event?.type === 'scroll') return
          setOpen(open && !isPressed.current)
        }}
      >
        <Kit.Trigger
          asChild
          onFocus={(event) => {
            // No tooltip shows when a dialog gives the focus to its first control, about which nobody has asked.
            if (!event.target.matches(':focus-visible')) event.preventDefault()
          }}
          onPointerEnter={() => {
            isPressed.current = false
          }}
          onPointerDown={() => {
            isPressed.current = true
            setOpen(false)
          }}
        >
          {children}
        </Kit.Trigger>
        <Kit.Portal>
          <Kit.Content
            side={side}
            sideOffset={6}
            collisionPadding={8}
            className="pointer-events-none z-60 max-w-80 animate-appear text-balance rounded-small bg-ink-strong ring-1 ring-white/15 px-2.5 py-1.5 text-caption font-medium text-paper shadow-lg [--appear-duration:120ms]"
          >
            {text}
          </Kit.Content>
        </Kit.Portal>
      </Kit.Root>
    </Kit.Provider>
  )
}
