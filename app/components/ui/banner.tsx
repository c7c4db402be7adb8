import { CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

const looks = {
  info: ['bg-basic-soft/60', 'text-ink-soft', Info],
  success: ['bg-accent-soft/60', 'text-accent-strong', CircleCheck],
  warning: ['bg-pro-soft', 'text-ink', TriangleAlert],
  error: ['bg-danger-soft', 'text-danger', TriangleAlert],
} satisfies Record<string, [background: string, icon: string, LucideIcon]>

interface BannerProps {
  look?: keyof typeof looks
  icon?: LucideIcon
  children: ReactNode
  /** A button at the end. */
  action?: ReactNode
  className?: string
}

export function Banner({ look = 'info', icon, children, action, className = '' }: BannerProps) {
  const [background, iconColor, UsualIcon] = looks[look]
  const Icon = icon ?? UsualIcon
  return (
    <div
      role={look === 'error' ? 'alert' : 'status'}
      className={`flex items-center gap-3 rounded-card px-4 py-3 ${background} ${className}`}
    >
      <Icon className={`size-4.5 shrink-0 ${iconColor}`} aria-hidden />
      <div className="min-w-0 flex-1">{children}</div>
      {action}
    </div>
  )
}
