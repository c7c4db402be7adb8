// Days without a time, as "2026-12-23". What today is, the backend says.

import { localDay, localFormat } from '../../../../shared/local-time'
import type { ActivityDay, DayTopApp, UserActivity } from './answers'

export const WEEKDAY_INITIALS = ['S', 'M', 'T', 'W', 'T', 'F', 'S']

/**
 * Both formatters turn local dates into captions, such as "Mar 2026" here and "Tue, March 3, 2026"
 * below.
 */
const monthName = localFormat({ month: 'short', year: 'numeric' })
const fullDate = localFormat({
  weekday: 'short',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
})

/**
 * Builds the date from its parts, as local midnight. Handing "2026-03-04" to the Date constructor
 * would read it as UTC midnight, which is still March 3 west of Greenwich.
 */
function parseDateKey(key: string): Date {
  const [year = 0, month = 1, day = 1] = key.split('-').map(Number)
  // Date counts months from 0, so the 3 of "2026-03-04" goes in as 2.
  return new Date(year, month - 1, day)
}

/** Gives a number of days, from the Sunday on or before the date. */
const fromSunday = (date: Date, count: number): string[] =>
  Array.from({ length: count }, (_, index) =>
    localDay(new Date(date.getFullYear(), date.getMonth(), date.getDate() - date.getDay() + index)),
  )

export type DaysByDate = ReadonlyMap<string, ActivityDay>
/**
 * If a date came twice, the later entry would win.
 */
export const byDate = (days: ActivityDay[]): DaysByDate => new Map(days.map((day) => [day.date, day]))

/**
 * A day may have an entry and still count as unused, when both figures are 0.
 */
const wasUsed = (day: ActivityDay | undefined): boolean =>
  day !== undefined && (day.requests > 0 || day.sttSeconds > 0)

const getWeekDateKeys = (today: string): string[] => fromSunday(parseDateKey(today), 7)

interface WeekStripDay {
  date: string
  hasActivity: boolean
  isToday: boolean
}

export const getCurrentWeek = (today: string, days: DaysByDate): WeekStripDay[] =>
  getWeekDateKeys(today).map((date) => ({
    date,
    hasActivity: wasUsed(days.get(date)),
    isToday: date === today,
  }))

export interface HeatmapCell {
  date: string
  level: number
  inMonth: boolean
  isFuture: boolean
}

interface MonthGridOptions {
  today: string
  rangeStart: string
  days: DaysByDate
}

/** Gives a month in six whole weeks, whatever its length. `monthsBack` counts from the month of today. */
export function getMonthGrid(monthsBack: number, { today, rangeStart, days }: MonthGridOptions) {
  const now = parseDateKey(today)
  // Starting from day 1 keeps the month right: March 31 less one month would roll over into March
  // again. A negative month is fine, since January less 1 gives December of the year before.
  const first = new Date(now.getFullYear(), now.getMonth() - monthsBack, 1)
  const month = localDay(first).slice(0, 7)
  // Zero-padded keys sort as text like the dates they name. With a range from "2026-02-11", March
  // has an earlier month and February has none.
  return {
    month,
    caption: monthName(first),
    hasEarlier: month > rangeStart.slice(0, 7),
    hasLater: monthsBack > 0,
    cells: fromSunday(first, 42).map(
      (date): HeatmapCell => ({
        date,
        level: days.get(date)?.level ?? 0,
        inMonth: date.startsWith(month),
        isFuture: date > today,
      }),
    ),
  }
}

export interface DayDetails {
  formattedDate: string
  requests: number
  sttSeconds: number
  dailyWordsCount: number
  topApp: DayTopApp | null
  hasActivity: boolean
}

/**
 * Words alone make a day active here, while the week strip looks only at requests and seconds.
 */
export function getHoveredDayInfo(
  date: string,
  days: DaysByDate,
  dailyWords: UserActivity['dailyWords'],
): DayDetails {
  const day = days.get(date)
  const dailyWordsCount = dailyWords.find((each) => each.date === date)?.words ?? 0
  return {
    formattedDate: fullDate(parseDateKey(date)),
    requests: day?.requests ?? 0,
    sttSeconds: day?.sttSeconds ?? 0,
    dailyWordsCount,
    topApp: day?.topApp ?? null,
    hasActivity: wasUsed(day) || dailyWordsCount > 0,
  }
}
