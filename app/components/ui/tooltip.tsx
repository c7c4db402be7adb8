import { Tooltip as Kit } from 'radix-ui'
import { type ComponentProps, type ReactNode, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'

interface TooltipProps {
  /** Nothing: the tooltip never opens. */
  text?: ReactNode
  side?: ComponentProps<typeof Kit.Content>['side']
  /** Milliseconds. */
  delay?: number
  /** Shown at once, and while the page scrolls; gone when this no longer holds, if not before. */
  startOpen?: boolean
  children: ReactNode
}

/**
 * A disabled button is told of no pointer: wrap it in an element of its own to explain why it is disabled.
 */
export function Tooltip({ text, side = 'bottom', delay = 400, startOpen = false, children }: TooltipProps) {
  const [isOpen, setOpen] = useState(startOpen)
  /** Whoever has pressed it knows what it is: no tooltip below its menu, nor when that gives the focus back. */
  const isPressed = useRef(false)
  useEffect(() => (startOpen ? () => setOpen(false) : undefined), [startOpen])
  useEffect(() => {
    if (!isOpen) return
    // Gone before anybody else hears of it, so that the key still reaches the dialog below.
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
            // A dialog gives the focus to its first control, which nobody has asked about.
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
