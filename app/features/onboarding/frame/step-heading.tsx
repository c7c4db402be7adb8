import { type ReactNode, useLayoutEffect, useRef } from 'react'

interface StepHeadingProps {
  children: ReactNode
  description?: ReactNode
}

export function StepHeading({ children, description }: StepHeadingProps) {
  const heading = useRef<HTMLElement>(null)
  // The step before may have been scrolled to its end, so this one is scrolled to its heading.
  useLayoutEffect(() => heading.current!.scrollIntoView({ block: 'nearest', behavior: 'instant' }), [])
  return (
    <header ref={heading} className="scroll-mt-40">
      <h1 className="text-[36px] leading-[1.12] font-semibold tracking-[-0.03em] text-balance text-ink-strong short:text-[26px]">
        {children}
      </h1>
      {description && <p className="mt-3 text-lead text-ink-soft short:mt-1">{description}</p>}
    </header>
  )
}
