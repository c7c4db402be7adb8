// When a take was made, as the history tells it. The web engine puts a narrow blank before AM and PM.

const clock = new Intl.DateTimeFormat('en-US', { hour: 'numeric', minute: '2-digit' })
const weekday = new Intl.DateTimeFormat('en-US', { weekday: 'short', month: 'short', day: 'numeric' })
const date = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric' })

const isTime = (iso: string): boolean => !Number.isNaN(Date.parse(iso))

/** What is no time is given back unchanged. */
export const formatTimeOnly = (iso: string): string =>
  isTime(iso) ? clock.format(new Date(iso)).replace('\u202f', ' ') : iso

export const sameCalendarDay = (a: Date, b: Date): boolean => a.toDateString() === b.toDateString()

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
  return nearDay(day) ?? weekday.format(day)
}

export function formatRelativeTime(iso: string): string {
  if (!isTime(iso)) return iso
  const day = new Date(iso)
  return `${nearDay(day) ?? date.format(day)} at ${formatTimeOnly(iso)}`
}
