import type { ComponentProps } from 'react'

const looks = {
  primary: 'bg-ink text-white shadow-sm shadow-ink/20 hover:bg-ink-strong active:bg-ink-strong',
  secondary: 'border border-line-strong bg-card text-ink hover:border-ink-faint/60 hover:bg-paper',
  /** For a button on a dark surface. */
  accent: 'bg-accent text-ink-strong hover:brightness-105 active:brightness-95',
  ghost: 'text-ink-soft hover:bg-ink/5 hover:text-ink',
  destructive: 'bg-danger text-white shadow-sm shadow-danger/20 hover:brightness-95',
}
const sizes = {
  small: 'h-8 px-3 text-caption rounded-small gap-1.5',
  medium: 'h-9 px-4 rounded-control gap-2',
  large: 'h-12 px-6 text-lead rounded-control gap-2',
}

interface ButtonProps extends ComponentProps<'button'> {
  look?: keyof typeof looks
  size?: keyof typeof sizes
}

export function Button({ look = 'primary', size = 'medium', className = '', ...rest }: ButtonProps) {
  return (
    <button
      type="button"
      // What stands on it is never what a person wrote, so that analytics may tell which one was pressed.
      data-own-text=""
      className={`inline-flex shrink-0 items-center justify-center font-medium whitespace-nowrap transition disabled:pointer-events-none disabled:opacity-45 disabled:shadow-none aria-disabled:cursor-not-allowed aria-disabled:opacity-45 aria-disabled:shadow-none ${sizes[size]} ${looks[look]} ${className}`}
      {...rest}
    />
  )
}
