import { DAY_MS } from '../../../shared/durations'

const startOfDay = (at: number): number => new Date(at).setHours(0, 0, 0, 0)

/** Counts days by the calendar of this place, where one may have 23 hours. */
export const calendarDaysBetween = (from: number, to: number): number =>
  Math.round((startOfDay(to) - startOfDay(from)) / DAY_MS)
