/*
 * Draws the title of a page as its h1.
 */
import type { ReactNode } from 'react'

export function PageTitle({ children }: { children: ReactNode }) {
  return <h1 className="text-display font-semibold tracking-[-0.02em] text-ink-strong">{children}</h1>
}
