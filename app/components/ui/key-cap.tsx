import type { ReactNode } from 'react'

const sizes = {
  small: 'h-6 min-w-6 rounded-[6px] px-1.5 text-caption shadow-[0_1px_0_var(--color-line-strong)]',
  medium: 'h-9 min-w-9 rounded-small px-3 shadow-[0_2px_0_var(--color-line-strong)]',
  large: 'h-16 min-w-16 rounded-card px-4 text-title shadow-[0_3px_0_var(--color-line-strong)]',
}

interface KeyCapProps {
  children: ReactNode
  size?: keyof typeof sizes
  /** It is being held. */
  pressed?: boolean
}

export function KeyCap({ children, size = 'small', pressed = false }: KeyCapProps) {
  return (
    <kbd
      className={`inline-grid place-items-center border font-sans font-semibold transition duration-75 ${sizes[size]} ${
        pressed
          ? 'translate-y-0.5 border-accent-strong bg-accent-soft text-accent-strong shadow-none'
          : 'border-line-strong bg-paper text-ink-strong'
      }`}
    >
      {children}
    </kbd>
  )
}
