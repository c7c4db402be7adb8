import type { ReactNode } from 'react'

interface StepHeadingProps {
  children: ReactNode
  description?: ReactNode
}

export function StepHeading({ children, description }: StepHeadingProps) {
  return (
    <header>
      <h1 className="text-[36px] leading-[1.12] font-semibold tracking-[-0.03em] text-balance text-ink-strong">
        {children}
      </h1>
      {description && <p className="mt-3 text-lead text-ink-soft">{description}</p>}
    </header>
  )
}
