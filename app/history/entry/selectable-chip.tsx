/*
 * Draws a toggle button that reports its state through aria-pressed and leaves the choice to its
 * owner. The highlight is there only while the chip is active and has a layoutId; the label is
 * positioned too, so that it lies above the highlight.
 */
import type { ReactNode } from 'react'
import { TravellingPill } from '../../components/travelling-pill'
import { selectionChipTransition } from './motion'

interface HistorySelectableChipProps {
  active: boolean
  /** Chips of one id share a highlight, which slides from one to the next. */
  layoutId?: string
  onClick(): void
  className?: string
  activeClassName?: string
  inactiveClassName?: string
  highlightClassName?: string
  children: ReactNode
}

export function HistorySelectableChip(props: HistorySelectableChipProps) {
  // Each class given by a caller replaces its default whole, so a className of one's own must
  // bring height, shape and padding.
  const { active, layoutId, onClick, className = 'h-6 rounded-pill px-2.5', children } = props
  const { activeClassName = 'text-ink-strong', inactiveClassName = 'text-ink-soft hover:text-ink' } = props
  const { highlightClassName = 'rounded-pill bg-accent-soft/70' } = props
  return (
    <button
      type="button"
      aria-pressed={active}
      onClick={onClick}
      className={`relative text-caption font-medium transition-colors ${className} ${active ? activeClassName : inactiveClassName}`}
    >
      {active && layoutId && (
        <TravellingPill
          layoutId={layoutId}
          bar={false}
          className={highlightClassName}
          travel={selectionChipTransition}
        />
      )}
      <span className="relative">{children}</span>
    </button>
  )
}
