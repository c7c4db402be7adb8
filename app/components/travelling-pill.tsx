import { useLayoutEffect, useRef } from 'react'
import { motion } from '../../shared/design/tokens'
import { animate } from './animate'
import { prefersStillness } from './stillness'

/** The places of highlights that are just leaving their rows, by their ids. */
const left = new Map<string, DOMRect>()

type Spring = Record<keyof typeof motion.spring, number>

/** Makes an easing curve of a spring, for as long as that visibly moves. */
export function followSpring({ stiffness, damping, mass }: Spring, seconds = 0.5) {
  const decay = damping / (2 * mass)
  const swing = Math.sqrt(stiffness / mass - decay ** 2)
  const at = (time: number) =>
    1 - Math.exp(-decay * time) * (Math.cos(swing * time) + (decay / swing) * Math.sin(swing * time))
  const points = Array.from({ length: 31 }, (_, index) => at((index / 30) * seconds).toFixed(4))
  return { duration: seconds * 1000, easing: `linear(${points.join(', ')})` }
}
const usualTravel = followSpring(motion.spring)

interface TravellingPillProps {
  layoutId: string
  bar?: boolean
  travel?: KeyframeAnimationOptions
  className?: string
}

/** The highlight of the row in use. All rows of one `layoutId` share it: it travels from the last one to the next. */
export function TravellingPill(props: TravellingPillProps) {
  const { layoutId, bar = true, travel = usualTravel } = props
  const { className = 'rounded-control bg-card shadow-sm ring-1 shadow-ink/5 ring-line' } = props
  const pill = useRef<HTMLSpanElement>(null)

  useLayoutEffect(() => {
    const element = pill.current!
    const from = left.get(layoutId)
    if (from && !prefersStillness()) {
      const to = element.getBoundingClientRect()
      const start = `translate(${from.x - to.x}px, ${from.y - to.y}px)`
      animate(element, { transform: [start, 'none'] }, travel)
    }
    return () => {
      left.set(layoutId, element.getBoundingClientRect())
      // The row that takes over is drawn in the same turn. Later there is nothing to travel from.
      queueMicrotask(() => left.delete(layoutId))
    }
  }, [layoutId, travel])

  return (
    <span ref={pill} className={`absolute inset-0 overflow-hidden ${className}`}>
      {bar && <span className="absolute inset-y-2 left-0 w-[3px] rounded-r-pill bg-accent" />}
    </span>
  )
}
