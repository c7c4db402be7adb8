/*
 * Draws one row of a navigation as a button without state: its owner says through isActive which
 * row is current and changes that in onClick. Only the current row has the pill and is announced
 * as the current page.
 */
import type { LucideIcon } from 'lucide-react'
import { TravellingPill } from './travelling-pill'

interface NavItemProps {
  label: string
  icon: LucideIcon
  isActive?: boolean
  disabled?: boolean
  /** Rows with the same id share a highlight, which travels between them. */
  pillLayoutId: string
  onClick(): void
}

export function NavItem({
  label,
  icon: Icon,
  isActive = false,
  disabled = false,
  pillLayoutId,
  onClick,
}: NavItemProps) {
  // The icon and the label are relative and come after the pill, so that they are painted above it
  // and stay readable.
  return (
    <button
      type="button"
      data-own-text=""
      disabled={disabled}
      aria-current={isActive ? 'page' : undefined}
      onClick={onClick}
      className={`relative flex h-9 w-full low:h-8 items-center gap-3 rounded-control px-3 text-left transition-colors disabled:pointer-events-none disabled:opacity-45 ${
        isActive ? 'font-semibold text-ink-strong' : 'font-medium text-ink-soft hover:bg-ink/5 hover:text-ink'
      }`}
    >
      {isActive && <TravellingPill layoutId={pillLayoutId} />}
      <Icon
        className={`relative size-[18px] shrink-0 ${isActive ? 'text-accent-strong' : ''}`}
        strokeWidth={1.75}
        aria-hidden
      />
      <span className="relative truncate">{label}</span>
    </button>
  )
}
