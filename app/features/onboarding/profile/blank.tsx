import type { ReactNode } from 'react'

interface BlankProps {
  /** What stands in the field, or its placeholder: the field is as wide. */
  text: string
  children: ReactNode
}

/** A gap in a sentence that grows with what is written into it. */
export const Blank = ({ text, children }: BlankProps) => (
  <span className="relative inline-block h-10 max-w-full min-w-36 align-middle text-body [&_input]:h-10 [&_input]:text-lead [&_input]:font-medium [&_input]:disabled:text-ink-soft">
    <span aria-hidden className="invisible block truncate pr-10 pl-4 text-lead font-medium whitespace-pre">
      {text}
    </span>
    <span className="absolute inset-0">{children}</span>
  </span>
)
