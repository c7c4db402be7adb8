// What the backend knows about somebody's dictation. An answer that lacks what the page is made of counts as none.

import { asList, asRecord, type Fields, finiteOrNull, textOrEmpty } from '../../../../shared/backend/read'
import { type ApiFetch, buildHeaders } from '../../../../shared/backend/request'
import { backendUrl } from '../../../../shared/build-settings'

interface DayPeak {
  startHour: number
  endHour: number
  count: number
}

/**
 * Readable as soon as it has a label; a missing packageId becomes an empty string and a missing
 * count 0.
 */
export interface DayTopApp {
  packageId: string
  /** The web site, when the program is a browser. */
  domain: string | null
  appLabel: string
  count: number
}

/** `date` is a day as "2026-12-23", here and wherever a date has no time. */
export interface ActivityDay {
  date: string
  sttSeconds: number
  requests: number
  /**
   * 0 when the backend sends no usable number, so the day still counts as read.
   */
  level: number
  peak: DayPeak | null
  topApp: DayTopApp | null
}

/**
 * A category needs its label and percent. The key may be empty and both counts may be 0 because
 * they were absent, so don't rely on the key to tell categories apart.
 */
export interface UsageCategory {
  key: string
  label: string
  percent: number
  count: number
  words: number
}

export interface UserActivity {
  days: ActivityDay[]
  stats: { totalWordsDictated: number; totalApps: number; timeSavedSeconds: number }
  today: string
  currentStreak: number
  longestStreak: number
  dailyWords: { date: string; words: number }[]
  rangeStart: string
  /**
   * Null when the categories are absent or one of them can't be read; an empty list is kept as a
   * list.
   */
  desktopUsage: { categories: UsageCategory[] } | null
  /** How many months the days cover; 0 when that is not told. */
  months: number
}

export interface FixesInsights {
  fillerWords: { total: number; top: { word: string; count: number; ambiguous: boolean }[] }
  dictionaryFixes: { total: number; top: { from: string; to: string; count: number }[] }
}

/**
 * Tests the form alone. "2026-12-23" passes, and the same day followed by a time fails, because
 * the pattern is anchored at both ends.
 */
const isDay = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value)
const isNumber = (value: unknown): value is number => finiteOrNull(value) !== null

/** Reads a list; null when one of its records can't be read. */
function readAll<T>(value: unknown, read: (item: Fields) => T | null): T[] | null {
  if (!Array.isArray(value)) return null
  // An item that isn't a record is read as an empty one, so the reader finds its required fields
  // missing and returns null for it.
  const items = value.map((item) => read(asRecord(item) ?? {}))
  // One unreadable item rejects the whole list, so that a total or a chart isn't made from part of
  // the data. An empty list passes and stays empty.
  return items.every((item) => item !== null) ? items : null
}

/**
 * All three numbers or nothing. A null peak doesn't spoil the day it belongs to.
 */
function readPeak(value: unknown): DayPeak | null {
  const { startHour, endHour, count } = asRecord(value) ?? {}
  return isNumber(startHour) && isNumber(endHour) && isNumber(count) ? { startHour, endHour, count } : null
}

function readTopApp(value: unknown): DayTopApp | null {
  const app = asRecord(value)
  const appLabel = textOrEmpty(app?.appLabel)
  // An app without a name can't be shown, so it counts as no app.
  if (!app || !appLabel) return null
  return {
    packageId: textOrEmpty(app.packageId),
    domain: textOrEmpty(app.domain) || null,
    appLabel,
    count: finiteOrNull(app.count) ?? 0,
  }
}

function readDay({ date, sttSeconds, requests, level, peak, topApp }: Fields): ActivityDay | null {
  // Only these three are required. Returning null here makes readAll give up the whole list of
  // days, while the fields below have a fallback.
  if (!isDay(date) || !isNumber(sttSeconds) || !isNumber(requests)) return null
  return {
    date,
    sttSeconds,
    requests,
    level: finiteOrNull(level) ?? 0,
    peak: readPeak(peak),
    topApp: readTopApp(topApp),
  }
}

const readWords = ({ date, words }: Fields) => (isDay(date) && isNumber(words) ? { date, words } : null)

const readCategory = ({ key, label, percent, count, words }: Fields): UsageCategory | null =>
  typeof label === 'string' && isNumber(percent)
    ? {
        key: textOrEmpty(key),
        label,
        percent,
        count: finiteOrNull(count) ?? 0,
        words: finiteOrNull(words) ?? 0,
      }
    : null

/**
 * Separates what the page can't do without from what it can. Missing days, dates, streaks or the
 * two main totals make the whole answer null; saved time, words per day, categories and months
 * fall back to 0, an empty list, null and 0.
 */
export function readActivity(data: Fields): UserActivity | null {
  const { today, rangeStart, currentStreak, longestStreak } = data
  const days = readAll(data.days, readDay)
  const { totalWordsDictated, totalApps, timeSavedSeconds } = asRecord(data.stats) ?? {}
  // An empty list of days is truthy and passes, so somebody without any activity still gets an
  // answer.
  if (!days || !isDay(today) || !isDay(rangeStart)) return null
  if (!isNumber(currentStreak) || !isNumber(longestStreak)) return null
  if (!isNumber(totalWordsDictated) || !isNumber(totalApps)) return null
  // Null when desktopUsage is absent, since readAll takes undefined for something other than a
  // list.
  const categories = readAll(asRecord(data.desktopUsage)?.categories, readCategory)
  return {
    days,
    stats: { totalWordsDictated, totalApps, timeSavedSeconds: finiteOrNull(timeSavedSeconds) ?? 0 },
    today,
    currentStreak,
    longestStreak,
    dailyWords: readAll(data.dailyWords, readWords) ?? [],
    rangeStart,
    desktopUsage: categories && { categories },
    months: asList(data.monthlyWords).length,
  }
}

/**
 * Both halves must be readable; one bad entry in either top list makes the whole answer null.
 */
export function readFixes(data: Fields): FixesInsights | null {
  const fillers = asRecord(data.fillerWords)
  const replaced = asRecord(data.dictionaryFixes)
  // `ambiguous` is true just for a literal true, so a missing or odd value counts as false without
  // rejecting the word.
  const topFillers = readAll(fillers?.top, ({ word, count, ambiguous }) =>
    typeof word === 'string' && isNumber(count) ? { word, count, ambiguous: ambiguous === true } : null,
  )
  const topReplaced = readAll(replaced?.top, ({ from, to, count }) =>
    typeof from === 'string' && typeof to === 'string' && isNumber(count) ? { from, to, count } : null,
  )
  if (!isNumber(fillers?.total) || !isNumber(replaced?.total) || !topFillers || !topReplaced) return null
  return {
    fillerWords: { total: fillers.total, top: topFillers },
    dictionaryFixes: { total: replaced.total, top: topReplaced },
  }
}

/** Gives null when the backend refused or answered something else, and rejects when it did not answer. */
async function getInsights<T>(
  apiFetch: ApiFetch,
  path: string,
  read: (data: Fields) => T,
): Promise<T | null> {
  const response = await apiFetch(backendUrl(path), { method: 'GET', headers: buildHeaders() })
  // Checked before the body is read, as an error response need not carry JSON.
  if (!response.ok) return null
  // The payload sits under `data` in the answer, so {"data": {...}} is unwrapped here and the
  // readers see the inner record.
  const data = asRecord(asRecord(await response.json())?.data)
  // The reader may return null as well, so a caller can't tell a refusal from an answer that lacks
  // required fields.
  return data && read(data)
}

/**
 * The caller supplies apiFetch, which makes the request; this module keeps no state between calls.
 */
export const fetchUserActivity = (apiFetch: ApiFetch) => getInsights(apiFetch, '/user/activity', readActivity)
export const fetchFixesInsights = (apiFetch: ApiFetch) =>
  getInsights(apiFetch, '/transcription/insights/fixes', readFixes)
