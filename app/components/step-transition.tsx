import { Fragment, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { animate } from './animate'
import { prefersStillness } from './stillness'

const DISTANCE = 24
const LEAVING = { duration: 140, easing: 'ease-in' }
const ENTERING = { duration: 240, easing: 'cubic-bezier(0.2, 0.8, 0.2, 1)' }

interface StepTransitionProps {
  /** When this changes, the old content leaves and the new one comes in. */
  step: string | number
  /** Where the new content comes from: 1 from the right, -1 from the left, 0 from nowhere. */
  direction?: -1 | 0 | 1
  /** How far the contents move, in pixels. */
  distance?: number
  /** How long each half takes, where the usual pace does not fit. */
  timing?: KeyframeAnimationOptions
  className?: string
  children: ReactNode
}

/** Lets the old content leave before the new one comes in. The first content is there without any motion. */
export function StepTransition({
  step,
  direction = 1,
  distance = DISTANCE,
  timing,
  className = '',
  children,
}: StepTransitionProps) {
  const element = useRef<HTMLDivElement>(null)
  const [shownStep, setShownStep] = useState(step)
  const isLeaving = shownStep !== step
  /** The old content, which stays in the page while it leaves. */
  const last = useRef(children)
  useLayoutEffect(() => {
    if (!isLeaving) last.current = children
  })

  useEffect(() => {
    if (!isLeaving) return
    const show = () => setShownStep(step)
    if (prefersStillness()) return show()
    const leaving = animate(
      element.current!,
      { opacity: [1, 0], transform: ['none', `translateX(${-direction * distance}px)`] },
      { ...(timing ?? LEAVING), fill: 'forwards' },
    )
    leaving.finished.then(show, () => {})
    return () => leaving.cancel()
  }, [isLeaving, step, direction, distance, timing])

  /** Whether something in the old content had the keyboard: then the new one gets it. */
  const hadFocus = useRef(false)
  useLayoutEffect(() => {
    if (isLeaving) hadFocus.current = element.current!.contains(document.activeElement)
  }, [isLeaving])

  const isFirst = useRef(true)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it moves in when another step is shown.
  useLayoutEffect(() => {
    if (isFirst.current) {
      isFirst.current = false
      return
    }
    const hasFocus = element.current!.contains(document.activeElement)
    if (hadFocus.current && !hasFocus) element.current!.focus({ preventScroll: true })
    if (prefersStillness()) return
    animate(
      element.current!,
      { opacity: [0, 1], transform: [`translateX(${direction * distance}px)`, 'none'] },
      timing ?? ENTERING,
    )
  }, [shownStep])

  return (
    <div ref={element} className={`outline-none ${className}`} tabIndex={-1} inert={isLeaving}>
      <Fragment key={shownStep}>{isLeaving ? last.current : children}</Fragment>
    </div>
  )
}
