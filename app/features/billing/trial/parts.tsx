/*
 * Small display pieces from which the trial banner is built: a tinted tile for an icon, a figure
 * with its caption, and a ring that shows how much of the gift is used. They hold no state and
 * draw just what they are given.
 */
import type { LucideIcon } from 'lucide-react'
import { colors } from '../../../../shared/design/tokens'
import { Ring } from '../../../components/ui/ring'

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
  // A value that starts with a digit, such as "14", is set larger than a word such as "Today". The
  // fixed line height keeps both kinds level side by side.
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

export function TrialUsageRing({ used, granted }: { used: number; granted: number }) {
  // Kept between 0 and 1, and 0 when nothing was granted, which avoids dividing by zero. 3000 used
  // of 5000 gives 0.6, read as "60%".
  const share = granted > 0 ? Math.min(1, Math.max(0, used / granted)) : 0
  return (
    <Ring share={share} size={44} radius={19} strokeWidth={4} color={colors.accent} trackColor="#E2E7EC">
      <span className="text-[10px] text-ink-strong">{Math.round(share * 100)}%</span>
    </Ring>
  )
}
