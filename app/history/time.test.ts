import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { dayGroupLabel, formatRelativeTime, formatTimeOnly } from './time'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const at = (year: number, month: number, day: number, hours = 15, minutes = 7) =>
  new Date(year, month - 1, day, hours, minutes).toISOString()

it.each([
  ['today', at(2026, 1, 1, 0, 0), 'Today', 'Today at 12:00 AM'],
  ['the last minute of the last year', at(2025, 12, 31, 23, 59), 'Yesterday', 'Yesterday at 11:59 PM'],
  ['three days ago', at(2025, 12, 29), 'Mon, Dec 29', 'Dec 29 at 3:07 PM'],
  ['a day to come', at(2026, 1, 5), 'Mon, Jan 5', 'Jan 5 at 3:07 PM'],
  ['no time', 'soon', 'soon', 'soon'],
])('names %s', (_, iso, day, relative) => {
  vi.setSystemTime(new Date(2026, 0, 1, 12))
  expect(dayGroupLabel(iso)).toBe(day)
  expect(formatRelativeTime(iso)).toBe(relative)
})

it('tells the time of where its reader has flown to', () => {
  const offset = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(300)
  expect(formatTimeOnly('2026-01-01T17:32:00Z')).toBe('12:32 PM')
  offset.mockReturnValue(-540)
  expect(formatTimeOnly('2026-01-01T17:32:00Z')).toBe('2:32 AM')
  offset.mockRestore()
})

it('tells the time alone', () => expect(formatTimeOnly(at(2026, 1, 1))).toBe('3:07 PM'))
