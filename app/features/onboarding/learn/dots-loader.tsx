/*
 * Shows a waiting message and, once the wait has lasted for the given delay, a hint below it.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { WaitingDots } from '../../../components/ui/waiting-dots'

interface DotsLoaderProps {
  /** What is said when it takes long. */
  hint?: ReactNode
  hintDelayMs?: number
}

export function DotsLoader({ hint, hintDelayMs = 10_000 }: DotsLoaderProps) {
  // The effect depends on this flag and not on the hint, since JSX is a new object on each render
  // and would restart the timer.
  const hasHint = Boolean(hint)
  const [isHintShown, setHintShown] = useState(false)
  useEffect(() => {
    if (!hasHint) return
    const timer = setTimeout(() => setHintShown(true), hintDelayMs)
    // Hiding it as well makes a hint that returns wait its full delay again.
    return () => {
      clearTimeout(timer)
      setHintShown(false)
    }
  }, [hasHint, hintDelayMs])

  return (
    <div role="status" aria-label="Loading">
      <p className="flex items-center gap-1.5 text-ink-soft">
        Listening
        <WaitingDots />
      </p>
      {isHintShown && <p className="mt-2 animate-appear text-ink-soft italic">{hint}</p>}
    </div>
  )
}
