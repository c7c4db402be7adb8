/*
 * Draws a round icon button whose label serves both as its tooltip and as its accessible name. A
 * given className replaces the default text colours instead of adding to them.
 */
import type { ComponentProps } from 'react'
import { Tooltip } from '../../components/ui/tooltip'

interface IconButtonProps extends ComponentProps<'button'> {
  label: string
}

export function IconButton({ label, className = 'text-ink-soft hover:text-ink', ...rest }: IconButtonProps) {
  return (
    <Tooltip text={label}>
      <button
        type="button"
        aria-label={label}
        className={`grid size-8 place-items-center rounded-full transition-colors hover:bg-ink/5 ${className}`}
        {...rest}
      />
    </Tooltip>
  )
}
