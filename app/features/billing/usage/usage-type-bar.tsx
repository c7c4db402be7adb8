/*
 * Shows the kinds of use as a coloured bar with a legend below. Both are drawn from the same rows
 * in the same order, so colours and names match. In the bar each percentage is scaled to fill the
 * whole width, while the texts keep the percentage as given.
 */
import { AudioLines, type LucideIcon, Mic, Sparkle } from 'lucide-react'
import { formatPercent } from '../../../components/percent'
import { Tooltip } from '../../../components/ui/tooltip'
import type { UsageTypeRow } from './week'

/**
 * Typed by the row keys, so a new kind of use doesn't compile until it has an icon.
 */
const USAGE_TYPE_ICON: Record<UsageTypeRow['key'], LucideIcon> = {
  dictation: AudioLines,
  polish: Sparkle,
  command: Mic,
}

/** A bar whose whole width is divided among the kinds of use that there were. */
export function UsageTypeBar({ rows }: { rows: readonly UsageTypeRow[] }) {
  // The shares need not add up to 100. With 50 and 25 the total is 75, and the pieces take 66.7%
  // and 33.3% of the width, though their labels still say 50% and 25%. The caller leaves the bar
  // out when there are no rows, so this isn't zero when it divides.
  const total = rows.reduce((sum, { percent }) => sum + percent, 0)
  return (
    <>
      <div className="flex h-3 gap-0.5 overflow-hidden rounded-pill">
        {rows.map(({ key, label, color, percent }, index) => (
          <Tooltip key={key} text={`${label} · ${formatPercent(percent)}`} side="top" delay={150}>
            <span
              role="img"
              aria-label={`${label}, ${formatPercent(percent)} of this week`}
              className="h-full transition-[width] duration-700 ease-[cubic-bezier(.5,-.2,.2,1)] starting:w-0!"
              style={{
                width: `${(percent / total) * 100}%`,
                background: color,
                transitionDelay: `${index * 80}ms`,
              }}
            />
          </Tooltip>
        ))}
      </div>
      <ul className="mt-4 flex flex-wrap gap-x-8 gap-y-2">
        {rows.map(({ key, label, color, percent }) => {
          const Icon = USAGE_TYPE_ICON[key]
          return (
            <li key={key} className="flex items-center gap-2">
              <span
                className="grid size-6 place-items-center rounded-full text-ink-strong"
                style={{ background: color }}
              >
                <Icon className="size-3.5" aria-hidden />
              </span>
              {label}
              <b className="font-semibold text-ink-strong tabular-nums">{formatPercent(percent)}</b>
            </li>
          )
        })}
      </ul>
    </>
  )
}
