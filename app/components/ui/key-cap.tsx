import type { ReactNode } from 'react'

const sizes = {
  small: 'h-6 min-w-6 rounded-[6px] px-1.5 text-caption shadow-[0_1px_0_var(--color-line-strong)]',
  medium: 'h-9 min-w-9 rounded-small px-3 shadow-[0_2px_0_var(--color-line-strong)]',
}

interface KeyCapProps {
  children: ReactNode
  size?: keyof typeof sizes
}

export function KeyCap({ children, size = 'small' }: KeyCapProps) {
  return (
    <kbd
      className={`inline-grid place-items-center border border-line-strong bg-paper font-sans font-semibold whitespace-nowrap text-ink-strong ${sizes[size]}`}
    >
      {children}
    </kbd>
  )
}
