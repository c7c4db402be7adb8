import { DAY_MS } from '../../../shared/durations'

const startOfDay = (at: number): number => new Date(at).setHours(0, 0, 0, 0)

/** By the calendar of this place, where a day may have 23 hours. */
export const calendarDaysBetween = (from: number, to: number): number =>
  Math.round((startOfDay(to) - startOfDay(from)) / DAY_MS)
