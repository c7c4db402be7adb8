/*
 * Draws a coloured strip with a warning sign, the caller's content and an optional action at its
 * end. `look` picks both the colours and the role.
 */
import { TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

const looks = {
  warning: { background: 'bg-pro-soft', icon: 'text-ink' },
  error: { background: 'bg-danger-soft', icon: 'text-danger' },
}

interface BannerProps {
  look: keyof typeof looks
  children: ReactNode
  /** A button at the end of the banner. */
  action?: ReactNode
  className?: string
}

export function Banner({ look, children, action, className = '' }: BannerProps) {
  const { background, icon } = looks[look]
  // Screen readers announce an alert at once, but let a status wait its turn.
  return (
    <div
      role={look === 'error' ? 'alert' : 'status'}
      className={`flex items-center gap-3 rounded-card px-4 py-3 ${background} ${className}`}
    >
      <TriangleAlert className={`size-4.5 shrink-0 ${icon}`} aria-hidden />
      <div className="min-w-0 flex-1">{children}</div>
      {action}
    </div>
  )
}
