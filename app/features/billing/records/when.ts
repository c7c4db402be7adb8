/*
 * Turns a timestamp into short local text for a table cell, or a dash when it can't be parsed.
 */
import { calendarDaysBetween } from '../days'

/** Tells when something was paid, such as "Today" or "Yesterday". */
export function formatWhen(createdAt: string, now: number): string {
  const at = Date.parse(createdAt)
  if (Number.isNaN(at)) return '-'
  const date = new Date(at)
  const time = date.toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' })
  const daysAgo = calendarDaysBetween(at, now)
  if (daysAgo === 0) return `Today, ${time}`
  if (daysAgo === 1) return `Yesterday, ${time}`
  // Counts other than 0 and 1 get the full date, those below zero too.
  return `${date.toLocaleDateString([], { month: 'short', day: 'numeric', year: 'numeric' })}, ${time}`
}
