import type { LucideIcon } from 'lucide-react'

export const TrialIconTile = ({ icon: Icon, look }: { icon: LucideIcon; look: string }) => (
  <span className={`grid size-11 shrink-0 place-items-center rounded-control ${look}`}>
    <Icon className="size-5" strokeWidth={1.75} aria-hidden />
  </span>
)

interface TrialStatProps {
  icon: LucideIcon
  value: string
  suffix?: string
  unit?: string
  caption: string
}

export function TrialStat({ icon: Icon, value, suffix, unit, caption }: TrialStatProps) {
  return (
    <span className="flex items-center gap-2.5 whitespace-nowrap">
      <Icon className="size-4 text-accent-strong" strokeWidth={1.75} aria-hidden />
      <span>
        <span className="flex h-5 items-baseline gap-1 font-semibold text-ink-strong">
          <span className={/^\d/.test(value) ? 'text-lead leading-5' : ''}>{value}</span>
          {suffix && <span className="text-caption font-normal text-ink-soft">{suffix}</span>}
          {unit && <span className="text-caption font-normal">{unit}</span>}
        </span>
        <span className="block text-caption text-ink-soft">{caption}</span>
      </span>
    </span>
  )
}

const RADIUS = 19
const ROUND = 2 * Math.PI * RADIUS

export function TrialUsageRing({ used, granted }: { used: number; granted: number }) {
  const percent = granted > 0 ? Math.min(100, Math.max(0, (used / granted) * 100)) : 0
  const circle = { cx: 22, cy: 22, r: RADIUS, fill: 'none', strokeWidth: 4 }
  return (
    <span className="relative grid size-11 shrink-0 place-items-center">
      <svg viewBox="0 0 44 44" className="absolute inset-0 -rotate-90" aria-hidden>
        <circle {...circle} stroke="#E2E7EC" />
        <circle
          {...circle}
          stroke="#5DC6C3"
          strokeLinecap={percent > 0 ? 'round' : 'butt'}
          strokeDasharray={`${(ROUND * percent) / 100} ${ROUND}`}
        />
      </svg>
      <span className="relative text-[10px] font-semibold text-ink-strong tabular-nums">
        {Math.round(percent)}%
      </span>
    </span>
  )
}
