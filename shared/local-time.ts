/**
 * Writes down a time as the clocks around this computer show it. A formatter keeps the time zone that it was made in, also
 * when its user has flown to another one: this one is told the local time, as if that were UTC.
 */
export function localFormat(options: Intl.DateTimeFormatOptions): (date: Date) => string {
  const { format } = new Intl.DateTimeFormat('en-US', { ...options, timeZone: 'UTC' })
  return (date) => format(date.getTime() - date.getTimezoneOffset() * 60_000)
}
