/*
 * Draws a round icon button named by its label. A given className replaces the default colours,
 * while undefined keeps them.
 */
import type { ComponentProps } from 'react'

interface EntryButtonProps extends ComponentProps<'button'> {
  label: string
}

export const EntryButton = ({
  label,
  className = 'text-ink-soft hover:text-ink',
  ...rest
}: EntryButtonProps) => (
  <button
    type="button"
    aria-label={label}
    className={`label-tip grid size-8 place-items-center rounded-full transition-colors hover:bg-ink/5 ${className}`}
    {...rest}
  />
)
