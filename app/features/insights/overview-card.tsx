/*
 * Lays out the headline figures of a summary in a grid, above a row with the current week and, if
 * there is one, the active time window. The summary arrives complete, while the fixes are a query
 * result that may still be pending, so their cell alone has a skeleton. WeekStrip passes the days
 * and the summary's today to getCurrentWeek and draws one item for each day it gets back.
 */
import type { UseQueryResult } from '@tanstack/react-query'
import { Clock3, Flame, Moon, Sun } from 'lucide-react'
import { Tooltip } from '../../components/ui/tooltip'
import type { FixesInsights } from './data/answers'
import { type DaysByDate, getCurrentWeek, WEEKDAY_INITIALS } from './data/calendar'
import { counted, formatCount, formatSeconds } from './data/figures'
import { formatActiveTimeWindow, isDaytimeWindow, type TimeWindow } from './data/habits'
import type { InsightsSummary } from './data/summary'
import { FixesStatCell } from './fixes-cell'
import { SkeletonStatCell } from './insights-skeleton'
import { StatCell } from './stat-cell'

interface OverviewCardProps {
  summary: InsightsSummary
  days: DaysByDate
  /**
   * Only the two fields that the card reads are asked for. The data may also be null, and then the
   * grid closes up without a fourth cell.
   */
  fixes: Pick<UseQueryResult<FixesInsights | null>, 'data' | 'isPending'>
}

export function OverviewCard({ summary, days, fixes }: OverviewCardProps) {
  // Two sets of days are at work here: the length of summary.days is shown as the number of active
  // days, while the days prop feeds the week strip alone.
  const { currentStreak, longestStreak, windowMonths, totalApps, activeWindow } = summary
  // Twelve months read as "past year"; 6, for example, gives "last 6 months".
  const reach = windowMonths === 12 ? 'past year' : `last ${windowMonths} months`
  // In a wide window the grid makes one equal column for each cell, so three and four cells both
  // fill the row. Below that there are two columns, and the odd cells lose their left border
  // because they begin a line.
  return (
    <section aria-label="Overview" className="rounded-card bg-paper">
      <div className="grid py-5 max-lg:grid-cols-2 max-lg:gap-y-5 lg:auto-cols-fr lg:grid-flow-col max-lg:[&>:nth-child(odd)]:border-l-0">
        <StatCell
          icon={Flame}
          label="Current Streak"
          value={counted(currentStreak, 'day')}
          sublabel={`Best ${counted(longestStreak, 'day')}`}
        />
        <StatCell
          divided
          icon={Clock3}
          label="Durur time"
          value={formatSeconds(summary.totalVoiceTime)}
          sublabel={`${counted(summary.days.length, 'active day')} · ${reach}`}
        />
        <StatCell
          divided
          icon={NoteIcon}
          label="Words dictated"
          value={formatCount(summary.totalWordsDictated)}
          sublabel={`across ${counted(totalApps, 'app')} · all time`}
        />
        {fixes.isPending && <SkeletonStatCell />}
        {fixes.data && <FixesStatCell fixes={fixes.data} />}
      </div>
      <div className="flex flex-wrap items-center gap-3 border-t border-card px-4 py-3.5 text-caption whitespace-nowrap">
        <h2 className="mr-1 font-medium text-ink-soft">This Week</h2>
        <WeekStrip today={summary.today} days={days} />
        {activeWindow && <ActiveWindow window={activeWindow} />}
      </div>
    </section>
  )
}

/**
 * The position in the list picks the letter, so getCurrentWeek has to give the days in the order
 * of WEEKDAY_INITIALS. Colour alone marks an active day for the eye, which is why a hidden text
 * says it to screen readers.
 */
const WeekStrip = ({ today, days }: { today: string; days: DaysByDate }) => (
  <ul className="flex gap-1.5">
    {getCurrentWeek(today, days).map(({ date, hasActivity, isToday }, weekday) => (
      <Tooltip key={date} text={date} side="top" delay={200}>
        <li className={`grid size-7 place-items-center rounded-small ${dayLook(hasActivity, isToday)}`}>
          {WEEKDAY_INITIALS[weekday]}
          {hasActivity && <span className="sr-only">, active</span>}
        </li>
      </Tooltip>
    ))}
  </ul>
)

/**
 * Activity comes before today: an active today looks like other active days, and the ring shows
 * only while today has no activity.
 */
function dayLook(hasActivity: boolean, isToday: boolean): string {
  if (hasActivity) return 'bg-accent font-bold text-ink-strong'
  return isToday ? 'text-ink ring-[1.5px] ring-accent ring-inset' : 'bg-card/70 text-ink-soft'
}

/**
 * The prop hides the browser's global window inside this function. The icon only decorates, as the
 * hours stand beside it as text.
 */
function ActiveWindow({ window }: { window: TimeWindow }) {
  const Icon = isDaytimeWindow(window) ? Sun : Moon
  return (
    <p className="ml-auto flex items-center gap-2 text-ink-soft">
      Active time window
      <Icon className="size-4 text-accent-strong" aria-hidden />
      <strong className="font-semibold text-ink-strong tabular-nums">{formatActiveTimeWindow(window)}</strong>
    </p>
  )
}

/** A sheet with a folded corner and three lines of text. */
const NoteIcon = ({ className }: { className?: string }) => (
  <svg
    viewBox="0 0 24 24"
    className={className}
    fill="none"
    stroke="currentColor"
    strokeWidth="2"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden
  >
    <path d="M14.5 21H6a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h12a2 2 0 0 1 2 2v10.5zM14.5 21v-3.5a2 2 0 0 1 2-2H20M8 7.5h8M8 11.5h8M8 15.5h3" />
  </svg>
)
