import type { ReactNode } from 'react'
import { useTourTargetRect } from './target-rect'

const GAP = 10
const MAX_WIDTH = 224
/** The height of the tallest bubble, with its gap. */
const ROOM = 140
const EDGE_MARGIN = 8
/** Where the arrow juts out of the bubble, as a share of its width. */
const ARROW_AT = 0.2

interface TourTooltipProps {
  active: boolean
  targetSelector: string
  /** What the words are about, where that is more than the control. They never cover it. */
  subjectSelector?: string
  text: ReactNode
  action?: { label: string; onClick(): void }
}

/** Says a few words below a control, or above it when that is at the bottom of the window. */
export function TourTooltip(props: TourTooltipProps) {
  const { active, targetSelector, subjectSelector = targetSelector, text, action } = props
  const target = useTourTargetRect(active, targetSelector)
  const subject = useTourTargetRect(active, subjectSelector)
  if (!active || !target || !subject) return null
  const centre = target.left + target.width / 2
  const fromEdge = innerWidth - EDGE_MARGIN - centre
  const isNearEdge = fromEdge < MAX_WIDTH * (1 - ARROW_AT)
  const isAbove = subject.bottom + ROOM > innerHeight
  return (
    <div
      role="status"
      data-own-text=""
      className="no-drag-area fixed z-50 w-max animate-appear rounded-card bg-ink-strong p-3 text-caption text-white shadow-xl"
      style={{
        ...(isAbove ? { bottom: innerHeight - subject.top + GAP } : { top: subject.bottom + GAP }),
        maxWidth: MAX_WIDTH,
        ...(isNearEdge
          ? { right: EDGE_MARGIN, width: MAX_WIDTH }
          : { left: centre, translate: `${-100 * ARROW_AT}%` }),
      }}
    >
      <span
        className={`absolute size-3 -translate-x-1/2 rotate-45 rounded-[2px] bg-ink-strong ${isAbove ? '-bottom-1' : '-top-1'}`}
        style={{ left: isNearEdge ? MAX_WIDTH - fromEdge : `${100 * ARROW_AT}%` }}
      />
      <p className="relative">{text}</p>
      {action && (
        <button
          type="button"
          onClick={action.onClick}
          className="mt-2.5 w-full rounded-pill bg-accent py-1.5 font-medium text-ink-strong hover:brightness-105"
        >
          {action.label}
        </button>
      )}
    </div>
  )
}
