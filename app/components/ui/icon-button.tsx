import type { ComponentProps } from 'react'

const sizes = { small: 'size-7', medium: 'size-8' }

interface IconButtonProps extends ComponentProps<'button'> {
  label: string
  size?: keyof typeof sizes
}

/** A button with nothing but an icon, which is its child. It has no background until it is pointed at. */
export const IconButton = ({ label, size = 'medium', className = '', ...rest }: IconButtonProps) => (
  <button
    type="button"
    aria-label={label}
    className={`grid place-items-center rounded-small text-ink-soft transition-colors hover:bg-ink/5 hover:text-ink disabled:opacity-45 ${sizes[size]} ${className}`}
    {...rest}
  />
)
