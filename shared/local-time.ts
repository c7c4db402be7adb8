/**
 * Writes down a time as the clocks around this computer show it. A formatter keeps the time zone that it was made in, also
 * when its user has flown to another one: this one is told the local time, as if that were UTC.
 */
export function localFormat(options: Intl.DateTimeFormatOptions): (date: Date) => string {
  const { format } = new Intl.DateTimeFormat('en-US', { ...options, timeZone: 'UTC' })
  return (date) => format(date.getTime() - date.getTimezoneOffset() * 60_000)
}

/** The day that a time falls on here, as "2026-12-23". */
export function localDay(date: Date): string {
  const digits = (part: number, count: number) => String(part).padStart(count, '0')
  return `${digits(date.getFullYear(), 4)}-${digits(date.getMonth() + 1, 2)}-${digits(date.getDate(), 2)}`
}
