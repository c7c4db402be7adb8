/*
 * Checks how days, peaks, takes and backend answers become the figures that the insights show.
 * Most cases are tables of input and expected text, chosen at the edges: ties, midnight, a change
 * of year, rounding and missing months. The small builders `day` and `peak` fill in what a case
 * does not care about. Dates are passed in as text, so no case depends on the clock of the
 * machine.
 */
import { describe, expect, it } from 'vitest'
import { formatPercent } from '../../../components/percent'
import { type ActivityDay, readActivity, readFixes } from './answers'
import { byDate, getCurrentWeek, getHoveredDayInfo, getMonthGrid } from './calendar'
import { formatSeconds } from './figures'
import { findActiveTimeWindow, findMostUsedApp, formatActiveTimeWindow, isDaytimeWindow } from './habits'
import { summarizeSpeakingPace } from './pace'

/**
 * By default a day counts as used, with one request and 60 seconds. A case that needs an unused
 * day has to set both to 0.
 */
const day = (date: string, more: Partial<ActivityDay> = {}): ActivityDay => ({
  date,
  sttSeconds: 60,
  requests: 1,
  level: 1,
  peak: null,
  topApp: null,
  ...more,
})
/**
 * The peaks can all share one date, because the search for the active window never reads it.
 */
const peak = (startHour: number, endHour: number, count: number) =>
  day('2026-03-01', { peak: { startHour, endHour, count } })

// In the first row 9 to 11 reaches 3 + 2 = 5, then 14 to 16 also reaches 5 and takes over, because
// an equal total replaces the best so far. In the second row hour 24 becomes 0, written as 12 AM.
it.each([
  [
    'of two equal sums the one counted last',
    [peak(9, 11, 3), peak(9, 11, 2), peak(14, 16, 5)],
    '2 PM – 4 PM',
  ],
  ['midnight as the end of a day', [peak(21, 24, 1), peak(9, 10, 0)], '9 PM – 12 AM'],
])('finds the active time window: %s', (_, days, text) => {
  expect(formatActiveTimeWindow(findActiveTimeWindow(days)!)).toBe(text)
})

// The middle decides, with 6 included and 18 not: 5 to 7 has its middle at 6, 17 to 19 at 18. A
// window of 22 to 2 crosses midnight, lasts 4 hours and has its middle at 0. Equal hours mean a
// full day, so 6 to 6 has its middle at 18.
it.each([
  [9, 11, true],
  [5, 7, true],
  [17, 19, false],
  [22, 2, false],
  [21, 9, false],
  [6, 6, false],
])('calls %i to %i daytime: %s', (startHour, endHour, isDaytime) => {
  expect(isDaytimeWindow({ startHour, endHour })).toBe(isDaytime)
})

it('counts a browser once for each web site', () => {
  const topApp = (domain: string | null, count: number) =>
    day('2026-03-01', { topApp: { packageId: 'browser', domain, appLabel: 'Browser', count } })
  const days = [topApp('a.example', 2), topApp(null, 2), topApp('', 1), topApp('a.example', 0)]
  // Null and the empty domain share one key, so they add up to 3 and beat the 2 of a.example. What
  // comes back is the last entry of that key with its own count of 1, not the sum.
  expect(findMostUsedApp(days)).toMatchObject({ domain: '', count: 1 })
  expect(findMostUsedApp([])).toBeNull()
})

// March has 300 words in 120 seconds, so 150 a minute against 120 in February, which is 25 percent
// more. April has no row and falls back to all usable months: 500 words in 220 seconds give 136.
// December without words and May without seconds are left out of that sum.
it.each([
  ['this month against the last', '2026-03', { wpm: 150, scope: 'month', changePercent: 25 }],
  ['a month without the one before', '2026-02', { wpm: 120, scope: 'month', changePercent: null }],
  ['no takes this month', '2026-04', { wpm: 136, scope: 'all-time', changePercent: null }],
])('tells the speaking pace: %s', (_, month, pace) => {
  const rows = [
    { month: '2025-12', words: 0, seconds: 10 },
    { month: '2026-02', words: 200, seconds: 100 },
    { month: '2026-03', words: 300, seconds: 120 },
    { month: '2026-05', words: 50, seconds: 0 },
  ]
  expect(summarizeSpeakingPace(rows, month)).toEqual(pace)
})

it('compares January with December, and knows no pace without takes', () => {
  const rows = [
    { month: '2025-12', words: 100, seconds: 60 },
    { month: '2026-01', words: 100, seconds: 60 },
  ]
  expect(summarizeSpeakingPace(rows, '2026-01')?.changePercent).toBe(0)
  expect(summarizeSpeakingPace([{ month: '2026-01', words: 0, seconds: 60 }], '2026-01')).toBeNull()
})

// Only a value below one minute is rounded, so 59.6 gives "60s" while 3599 stays at "59m". A
// negative value is raised to 0.
it.each([
  [-5, '0s'],
  [59.4, '59s'],
  [59.6, '60s'],
  [60, '1m'],
  [3599, '59m'],
  [3600, '1h 0m'],
  [3661, '1h 1m'],
])('writes %d seconds as %s', (seconds, text) => {
  expect(formatSeconds(seconds)).toBe(text)
})

it.each([
  [33.5, '34%'],
  [-3, '0%'],
  [140, '100%'],
])('writes a share of %d as %s', (percent, text) => {
  expect(formatPercent(percent)).toBe(text)
})

describe('the calendar', () => {
  const today = '2026-03-04'
  // March 3 has an entry but no use, which sets it apart from a day that is missing.
  const days = byDate([day('2026-03-02', { level: 3 }), day('2026-03-03', { requests: 0, sttSeconds: 0 })])

  it('shows the week from Sunday', () => {
    const week = getCurrentWeek(today, days)
    expect(week.map(({ date }) => date.slice(8))).toEqual(['01', '02', '03', '04', '05', '06', '07'])
    expect(week.filter(({ hasActivity }) => hasActivity)).toHaveLength(1)
    expect(week.findIndex(({ isToday }) => isToday)).toBe(3)
  })

  it('shows six weeks of a month, and no month before the first one', () => {
    const options = { today, rangeStart: '2026-02-11', days }
    const march = getMonthGrid(0, options)
    expect(march).toMatchObject({ caption: 'Mar 2026', hasEarlier: true, hasLater: false })
    // March 2026 begins on a Sunday, so the cell at index 1 is March 2.
    expect(march.cells[1]).toEqual({ date: '2026-03-02', level: 3, inMonth: true, isFuture: false })
    expect(march.cells[4]).toMatchObject({ date: '2026-03-05', isFuture: true })
    // That February begins on a Sunday and has 28 days.
    const february = getMonthGrid(1, options)
    expect(february).toMatchObject({ caption: 'Feb 2026', hasEarlier: false, hasLater: true })
    expect(february.cells.filter(({ inMonth }) => !inMonth).map(({ date }) => date.slice(5))).toEqual(
      Array.from({ length: 14 }, (_, index) => `03-${String(index + 1).padStart(2, '0')}`),
    )
  })

  it('counts words without a dictation as activity of a day', () => {
    const info = getHoveredDayInfo('2026-03-03', days, [{ date: '2026-03-03', words: 7 }])
    expect(info).toMatchObject({ formattedDate: 'Tue, March 3, 2026', dailyWordsCount: 7, hasActivity: true })
    expect(getHoveredDayInfo('2026-03-01', days, []).hasActivity).toBe(false)
  })
})

describe('an answer of the backend', () => {
  const activity = {
    days: [{ date: '2026-03-02', sttSeconds: 3, requests: 1 }],
    stats: { totalWordsDictated: 10, totalApps: 1 },
    today: '2026-03-04',
    currentStreak: 1,
    longestStreak: 1,
    rangeStart: '2026-03-01',
  }

  it('may lack what the page can do without', () => {
    expect(readActivity(activity)).toMatchObject({
      days: [{ level: 0, peak: null, topApp: null }],
      stats: { timeSavedSeconds: 0 },
      dailyWords: [],
      desktopUsage: null,
      months: 0,
    })
  })

  // Each row spoils a single field of a good answer, and that alone is enough to reject the whole.
  it.each([
    ['days', undefined],
    ['days', [{ date: 'yesterday', sttSeconds: 3, requests: 1 }]],
    ['stats', {}],
    ['today', ''],
    ['rangeStart', null],
  ])('without proper %s is none: %j', (field, value) => {
    expect(readActivity({ ...activity, [field]: value })).toBeNull()
  })

  it('tells the fixes of both kinds, or none', () => {
    const fillerWords = { total: 1, top: [{ word: 'um', count: 1 }] }
    expect(readFixes({ fillerWords })).toBeNull()
    expect(readFixes({ fillerWords, dictionaryFixes: { total: 0, top: [] } })?.fillerWords.top).toEqual([
      { word: 'um', count: 1, ambiguous: false },
    ])
  })
})
