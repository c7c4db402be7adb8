/*
 * Draws a round button with only an arrow on it, pointing left or right by `direction`. What
 * happens on a press comes from the caller, along with all other button attributes.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import type { ComponentProps } from 'react'

interface ArrowButtonProps extends ComponentProps<'button'> {
  label: string
  direction: 'back' | 'forward'
}

/** A button that leads to the one before or the one after. */
export function ArrowButton({ label, direction, ...rest }: ArrowButtonProps) {
  const Icon = direction === 'back' ? ChevronLeft : ChevronRight
  // `rest` is spread last, so a `className` in it replaces the look.
  return (
    <button
      type="button"
      aria-label={label}
      className="grid size-7 place-items-center rounded-full text-ink-soft transition-colors hover:bg-ink/5 hover:text-ink disabled:pointer-events-none disabled:opacity-35"
      {...rest}
    >
      <Icon className="size-4.5" aria-hidden />
    </button>
  )
}
