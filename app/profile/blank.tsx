import type { ReactNode } from 'react'

const sizes = {
  medium: { blank: 'h-9 min-w-24 [&_input]:font-medium', text: 'font-medium' },
  large: {
    blank: 'h-10 min-w-36 text-body [&_input]:h-10 [&_input]:text-lead [&_input]:font-medium',
    text: 'text-lead font-medium',
  },
}

interface BlankProps {
  /** The field's text, or its placeholder while it is empty. The field is as wide as this. */
  text: string
  size?: keyof typeof sizes
  children: ReactNode
}

/** A gap in a sentence that grows with what is written into it. */
export const Blank = ({ text, size = 'medium', children }: BlankProps) => (
  <span
    className={`relative inline-block max-w-full align-middle [&_input]:disabled:text-ink-soft ${sizes[size].blank}`}
  >
    <span aria-hidden className={`invisible block truncate pr-10 pl-4 whitespace-pre ${sizes[size].text}`}>
      {text}
    </span>
    <span className="absolute inset-0">{children}</span>
  </span>
)
