// When a take was made, as the history tells it. The web engine puts a narrow blank before AM and PM.

import { localFormat } from '../../shared/local-time'

const clock = localFormat({ hour: 'numeric', minute: '2-digit' })
const weekday = localFormat({ weekday: 'short', month: 'short', day: 'numeric' })
const date = localFormat({ month: 'short', day: 'numeric' })

const isTime = (iso: string): boolean => !Number.isNaN(Date.parse(iso))

/** What is no time is given back unchanged. */
export const formatTimeOnly = (iso: string): string =>
  isTime(iso) ? clock(new Date(iso)).replace('\u202f', ' ') : iso

const sameCalendarDay = (a: Date, b: Date): boolean => a.toDateString() === b.toDateString()

function nearDay(day: Date): 'Today' | 'Yesterday' | null {
  const now = new Date()
  if (sameCalendarDay(day, now)) return 'Today'
  return sameCalendarDay(day, new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1))
    ? 'Yesterday'
    : null
}

export function dayGroupLabel(iso: string): string {
  if (!isTime(iso)) return iso
  const day = new Date(iso)
  return nearDay(day) ?? weekday(day)
}

export function formatRelativeTime(iso: string): string {
  if (!isTime(iso)) return iso
  const day = new Date(iso)
  return `${nearDay(day) ?? date(day)} at ${formatTimeOnly(iso)}`
}
