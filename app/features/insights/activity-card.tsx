/*
 * Shows one month of dictation as a grid of coloured days, with arrows to earlier and later
 * months. The card holds how many months back the view is and has the calendar module build the
 * cells for it. The month below draws them, handles the keyboard and shows a tooltip with the
 * figures of a day. Colours come from one list, which the legend reads too, so the two can't drift
 * apart.
 */
import { CalendarDays } from 'lucide-react'
import { type KeyboardEvent, useMemo, useState } from 'react'
import { ArrowButton } from '../../components/ui/arrow-button'
import { Tooltip } from '../../components/ui/tooltip'
import type { UserActivity } from './data/answers'
import {
  type DayDetails,
  type DaysByDate,
  getHoveredDayInfo,
  getMonthGrid,
  type HeatmapCell,
  WEEKDAY_INITIALS,
} from './data/calendar'
import { PanelHeader } from './stat-cell'

/**
 * From no activity to the most. The index is the level of a day, so the order matters.
 */
const STEPS = ['bg-card', 'bg-accent-soft', 'bg-accent', 'bg-[#5BA8A3]']
/**
 * Levels above 3 take the last colour: level 5 gives index 3. Level 0 gives the plain card colour.
 */
const getHeatmapColor = (level: number) => STEPS[Math.min(level, 3)]

const WEEK_DELAY_MS = 26
const WEEKDAY_DELAY_MS = 18
/** How many days each arrow key goes forward. */
const DAYS_BY_KEY: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 }

interface MonthActivityCardProps extends Pick<UserActivity, 'today' | 'rangeStart' | 'dailyWords'> {
  days: DaysByDate
}

export function MonthActivityCard({ today, rangeStart, dailyWords, days }: MonthActivityCardProps) {
  // 0 is the latest month. Nothing limits the number here; the arrows are disabled according to
  // hasEarlier and hasLater of the grid.
  const [monthsBack, setMonthsBack] = useState(0)
  // The values are listed one by one as dependencies, because the object handed to getMonthGrid is
  // new on each render.
  const grid = useMemo(
    () => getMonthGrid(monthsBack, { today, rangeStart, days }),
    [monthsBack, today, rangeStart, days],
  )
  // The month's key makes React mount a new Month when the month changes. That sets the focused
  // day afresh and plays the cells' entrance again; without it the old month's date would remain
  // in the state.
  return (
    <section className="rounded-card bg-paper p-4">
      <PanelHeader icon={CalendarDays}>Activity</PanelHeader>
      <div className="mx-auto max-w-80">
        <div className="mt-3 flex items-center">
          <p className="mr-auto text-caption font-semibold text-ink-strong" aria-live="polite">
            {grid.caption}
          </p>
          <ArrowButton
            label="Previous month"
            direction="back"
            disabled={!grid.hasEarlier}
            onClick={() => setMonthsBack(monthsBack + 1)}
          />
          <ArrowButton
            label="Next month"
            direction="forward"
            disabled={!grid.hasLater}
            onClick={() => setMonthsBack(monthsBack - 1)}
          />
        </div>
        <div className="mt-2 grid grid-cols-7 pb-1.5 text-center text-caption text-ink-soft" aria-hidden>
          {WEEKDAY_INITIALS.map((initial, weekday) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two days begin with the same letter.
            <span key={weekday}>{initial}</span>
          ))}
        </div>
        <Month key={grid.month} cells={grid.cells} today={today} dailyWords={dailyWords} days={days} />
        <Legend />
      </div>
    </section>
  )
}

interface MonthProps extends Pick<MonthActivityCardProps, 'today' | 'dailyWords' | 'days'> {
  cells: HeatmapCell[]
}

/** The days of a month. The tab key stops at one of them, and the arrow keys go from day to day. */
function Month({ cells, today, dailyWords, days }: MonthProps) {
  // Future days are left out, as they are drawn without a button and can't take focus. Past days
  // of the neighbouring months stay in, so the arrow keys can reach them.
  const past = cells.filter(({ isFuture }) => !isFuture)
  // The day that the tab key reaches first: the last one of this month that isn't in the future,
  // or today if there is none.
  const lastOfMonth = past.findLast(({ inMonth }) => inMonth)?.date ?? today
  const [focusedDate, setFocusedDate] = useState(lastOfMonth)

  function move(event: KeyboardEvent<HTMLElement>): void {
    const step = DAYS_BY_KEY[event.key]
    // Other keys, Tab among them, keep their usual effect.
    if (!step) return
    // Keeps the arrow keys from scrolling the page, also at the edge of the grid where there is no
    // day to go to.
    event.preventDefault()
    // Counts in places of the list, which works as days because the cells follow each other in
    // date order. From index 9, ArrowUp leads to 2, the same weekday a week before; from index 3
    // it leads to -4, where there is nothing, and focus stays.
    const next = past[past.findIndex(({ date }) => date === focusedDate) + step]
    if (!next) return
    setFocusedDate(next.date)
    // The focus can move before the next render, since a button with tabIndex -1 still accepts
    // focus from code.
    event.currentTarget.querySelector<HTMLElement>(`[data-date="${next.date}"]`)?.focus()
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for what is filled in.
    <div role="group" aria-label="Days" className="grid grid-cols-7 gap-1" onKeyDown={move}>
      {cells.map((cell, index) => {
        // A null info also decides the form of the cell: a plain square with no button, tooltip or
        // date attribute.
        const info = cell.isFuture ? null : getHoveredDayInfo(cell.date, days, dailyWords)
        const look = `aspect-square rounded-[5px] ${getHeatmapColor(cell.level)} ${cell.inMonth ? '' : 'opacity-40'}`
        // Makes the cells appear in a wave from the top left. Index 9 is in the second week, third
        // day: 1 * 26 + 2 * 18 = 62 ms.
        const delay = Math.floor(index / 7) * WEEK_DELAY_MS + (index % 7) * WEEKDAY_DELAY_MS
        // The outer span fades in and the inner element carries the dimming of days outside the
        // month, so the two opacities don't override each other.
        return (
          <span
            key={cell.date}
            className="transition-[opacity,scale] duration-300 ease-settle motion-reduce:transition-none starting:scale-40 starting:opacity-0"
            style={{ transitionDelay: `${delay}ms` }}
          >
            {info ? (
              <Tooltip text={<DayInfo info={info} />} side="top" delay={0}>
                <button
                  type="button"
                  data-date={cell.date}
                  aria-label={info.formattedDate}
                  tabIndex={cell.date === focusedDate ? 0 : -1}
                  onFocus={() => setFocusedDate(cell.date)}
                  className={`block w-full cursor-default hover:ring-2 hover:ring-accent-strong ${look}`}
                />
              </Tooltip>
            ) : (
              <span className={`block ${look}`} />
            )}
          </span>
        )
      })}
    </div>
  )
}

/**
 * No words read as "None", while the number of sessions is shown as it is. The row for the top app
 * is left out when there is none, and its domain is dropped when null, so no separator is left
 * hanging.
 */
function DayInfo({ info }: { info: DayDetails }) {
  const { topApp } = info
  const rows = [
    ['Words dictated', info.dailyWordsCount || 'None'],
    ['Sessions', info.requests],
    ...(topApp ? [['Top app', [topApp.appLabel, topApp.domain].filter(Boolean).join(' · ')]] : []),
  ]
  return (
    <div className="min-w-36 py-0.5 font-normal">
      <p className="font-semibold">{info.formattedDate}</p>
      {info.hasActivity ? (
        rows.map(([label, value]) => (
          <p key={label} className="mt-0.5 flex justify-between gap-4">
            <span className="shrink-0 opacity-75">{label}</span>
            <span className="text-right wrap-anywhere tabular-nums">{value}</span>
          </p>
        ))
      ) : (
        <p className="mt-0.5 opacity-75">No activity</p>
      )}
    </div>
  )
}

const Legend = () => (
  <p className="mt-3 flex items-center justify-end gap-1 text-caption text-ink-soft">
    Less
    <span className="mx-1 flex gap-1" aria-hidden>
      {STEPS.map((step) => (
        <span key={step} className={`size-3 rounded-[3px] ${step}`} />
      ))}
    </span>
    More
  </p>
)
