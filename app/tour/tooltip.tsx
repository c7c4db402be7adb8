import type { ReactNode } from 'react'
import { useTourTargetRect } from './target-rect'

const GAP = 10

interface TourTooltipProps {
  active: boolean
  targetSelector: string
  text: ReactNode
  action?: { label: string; onClick(): void }
}

/** A few words under the control that they are about. */
export function TourTooltip({ active, targetSelector, text, action }: TourTooltipProps) {
  const target = useTourTargetRect(active, targetSelector)
  if (!active || !target) return null
  return (
    <div
      role="status"
      className="no-drag-area fixed z-40 w-max max-w-56 -translate-x-1/5 animate-appear rounded-card bg-ink-strong p-3 text-caption text-white shadow-xl"
      style={{ top: target.bottom + GAP, left: target.left + target.width / 2 }}
    >
      <span className="absolute -top-1 left-1/5 size-3 -translate-x-1/2 rotate-45 rounded-[2px] bg-ink-strong" />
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
