// Days as "2026-12-23" and months as "2026-12", in the time zone of whoever asks.

import { MINUTE_MS } from '../../shared/durations'

/**
 * Intl throws a RangeError for a zone it does not know, and that is the whole test.
 */
export function isTimeZone(name: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat('en', { timeZone: name }))
  } catch {
    return false
  }
}

export interface LocalTime {
  day: string
  hour: number
}

/**
 * The format is built once and shared by all calls of the returned function. Padded parts let days
 * be compared as text, and h23 tells midnight as 0 rather than 24.
 */
export function createLocalTime(timeZone: string) {
  const format = new Intl.DateTimeFormat('en-CA', {
    timeZone,
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    hourCycle: 'h23',
  })
  return (at: string | number): LocalTime => {
    const parts = Object.fromEntries(
      format.formatToParts(new Date(at)).map(({ type, value }) => [type, value]),
    )
    return { day: `${parts.year}-${parts.month}-${parts.day}`, hour: Number(parts.hour) }
  }
}

/**
 * Reckoned in UTC, where no clock change can skip or repeat a day.
 */
export const addDays = (day: string, days: number): string => {
  const date = new Date(`${day}T00:00:00Z`)
  date.setUTCDate(date.getUTCDate() + days)
  return date.toISOString().slice(0, 10)
}

export const addMonths = (month: string, months: number): string => {
  const date = new Date(`${month}-01T00:00:00Z`)
  date.setUTCMonth(date.getUTCMonth() + months)
  return date.toISOString().slice(0, 7)
}

const QUARTER_MS = 15 * MINUTE_MS

/** When a month begins where somebody lives: within 14 hours of when it does in Greenwich. */
export function startOfMonth(month: string, localTime: (at: number) => LocalTime): Date {
  // Begins at the earliest possible moment and goes on by quarters of an hour. Where clocks are 5
  // hours behind Greenwich, that takes 19 hours, or 76 steps.
  let at = Date.parse(`${month}-01T00:00:00Z`) - 14 * 4 * QUARTER_MS
  while (localTime(at).day < `${month}-01`) at += QUARTER_MS
  return new Date(at)
}
