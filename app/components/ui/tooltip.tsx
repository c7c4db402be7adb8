import { Slot } from 'radix-ui'
import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { deferred } from '../deferred'
import type { Side, TooltipBubbleProps } from './tooltip-bubble'

const Bubble = deferred<TooltipBubbleProps>(async () => (await import('./tooltip-bubble')).TooltipBubble)

/** There is never more than one. */
let closeOpenOne = () => {}

interface TooltipProps {
  /** Nothing: the tooltip never opens. */
  text?: ReactNode
  side?: Side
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
  const id = useId()
  const element = useRef<HTMLElement>(null)
  const [isOpen, setOpen] = useState(startOpen)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  /** Whoever has pressed it knows what it is: no tooltip below its menu, nor when that gives the focus back. */
  const isPressed = useRef(false)
  const isShown = isOpen && Boolean(text)

  useEffect(() => () => clearTimeout(timer.current), [])
  useEffect(() => (startOpen ? () => setOpen(false) : undefined), [startOpen])
  useEffect(() => {
    if (!isShown) return
    const close = () => setOpen(false)
    closeOpenOne()
    closeOpenOne = close
    // Gone before anybody else hears of it, so that the key still reaches the dialog below.
    const onKey = ({ key }: KeyboardEvent) => key === 'Escape' && flushSync(close)
    const onScroll = ({ target }: Event) =>
      !startOpen && (target as Node).contains(element.current) && close()
    window.addEventListener('keydown', onKey, true)
    window.addEventListener('pointerdown', close, true)
    window.addEventListener('scroll', onScroll, true)
    return () => {
      if (closeOpenOne === close) closeOpenOne = () => {}
      window.removeEventListener('keydown', onKey, true)
      window.removeEventListener('pointerdown', close, true)
      window.removeEventListener('scroll', onScroll, true)
    }
  }, [isShown, startOpen])

  function open(): void {
    if (!isPressed.current) setOpen(true)
  }
  function close(): void {
    clearTimeout(timer.current)
    timer.current = undefined
    setOpen(false)
  }
  return (
    <>
      <Slot.Root
        ref={element}
        aria-describedby={isShown ? id : undefined}
        onPointerEnter={() => {
          isPressed.current = false
          void Bubble.load()
        }}
        // What merely comes to lie below a resting pointer is not asked about.
        onPointerMove={() => {
          timer.current ??= setTimeout(open, delay)
        }}
        onPointerLeave={close}
        onPointerDown={() => {
          isPressed.current = true
          close()
        }}
        // A dialog gives the focus to its first control, which nobody has asked about.
        onFocus={({ target }) => target.matches(':focus-visible') && open()}
        onBlur={close}
        onClick={close}
      >
        {children}
      </Slot.Root>
      {isShown && (
        <Bubble id={id} of={element} side={side}>
          {text}
        </Bubble>
      )}
    </>
  )
}
