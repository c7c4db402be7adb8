import { useLayoutEffect, useRef, useState } from 'react'
import { animate } from '../components/animate'

const DISTANCE = 18
const TIMING = { duration: 160, easing: 'ease-out' }

interface RollingTextProps {
  text: string
  /** 1 when the new text comes from below, -1 from above. */
  direction: 1 | -1
  className?: string
}

/** Shows a short text. Each new one pushes the old one out, as on a counter. */
export function RollingText({ text, direction, className = '' }: RollingTextProps) {
  const entering = useRef<HTMLSpanElement>(null)
  const leaving = useRef<HTMLSpanElement>(null)
  const [[shown, before], setTexts] = useState([text, ''])
  if (text !== shown) setTexts([text, shown])

  // biome-ignore lint/correctness/useExhaustiveDependencies: it rolls when the text changes.
  useLayoutEffect(() => {
    if (!before) return
    const place = (steps: number) => `translateY(${steps * direction * DISTANCE}px)`
    animate(entering.current!, { opacity: [0, 1], transform: [place(1), 'none'] }, TIMING)
    animate(leaving.current!, { opacity: [1, 0], transform: ['none', place(-1)] }, TIMING)
  }, [shown])

  return (
    <span
      aria-hidden
      className={`grid place-items-center overflow-hidden *:col-start-1 *:row-start-1 ${className}`}
    >
      <span ref={leaving} className="opacity-0">
        {before}
      </span>
      <span ref={entering}>{shown}</span>
    </span>
  )
}
