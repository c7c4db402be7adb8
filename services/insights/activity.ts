// The figures behind the insights, worked out from what an account really dictated.

import { addDays, addMonths, type LocalTime } from './calendar'
import type { Dictation } from './store'

const MONTHS = 12
const TYPED_WORDS_PER_MINUTE = 40
/** The busiest time of a day is told as a span of so many hours. */
const SPAN_HOURS = 2

/**
 * The first pattern that matches wins, so the order matters: "ChatGPT" meets gpt here before chat
 * can make it a work message. The entry without a pattern takes whatever is left and must stay
 * last.
 */
const CATEGORIES: { key: string; label: string; of?: RegExp }[] = [
  { key: 'ai_prompts', label: 'AI prompts', of: /gpt|assistant|copilot|prompt|\bai\b|chatbot/i },
  { key: 'emails', label: 'Emails', of: /mail|outlook|thunderbird|evolution|geary/i },
  { key: 'work_messages', label: 'Work messages', of: /slack|teams|mattermost|zulip|chat/i },
  { key: 'personal_messages', label: 'Personal messages', of: /whatsapp|telegram|signal|messages|discord/i },
  { key: 'documents', label: 'Documents', of: /writer|word|docs|pages|notion|edit|notes|text/i },
  { key: 'other_tasks', label: 'Other tasks' },
]

type Local = Dictation & LocalTime

function groupBy<T>(items: T[], keyOf: (item: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>()
  for (const item of items) {
    const group = groups.get(keyOf(item))
    if (group) group.push(item)
    else groups.set(keyOf(item), [item])
  }
  return groups
}

const sum = <T>(items: T[], of: (item: T) => number): number =>
  items.reduce((total, item) => total + of(item), 0)
const wordsOf = (items: Dictation[]): number => sum(items, ({ words }) => words)
/**
 * Ties keep the earlier item, as the comparison is strict. An empty list throws, for reduce has no
 * start value here.
 */
const largest = <T>(items: T[], of: (item: T) => number): T =>
  items.reduce((best, item) => (of(item) > of(best) ? item : best))

/**
 * Counts 23 overlapping spans, from 0–2 to 22–24, and keeps the fullest. Dictations at 9, 10 and
 * 10 o'clock give 3 for 9–11 against 2 for 10–12, so 9–11 is the peak.
 */
function peakOf(day: Local[]) {
  const counts = Array.from({ length: 24 - SPAN_HOURS + 1 }, (_, startHour) => ({
    startHour,
    endHour: startHour + SPAN_HOURS,
    count: day.filter(({ hour }) => hour >= startHour && hour < startHour + SPAN_HOURS).length,
  }))
  return largest(counts, ({ count }) => count)
}

/**
 * Needs a day with at least one dictation, as groupBy yields them. Sites in one browser count
 * apart, since the key joins program and domain. On a tie the group met first stays ahead, the
 * sort being stable.
 */
function topAppOf(day: Local[]) {
  const [app] = [...groupBy(day, ({ packageId, domain }) => `${packageId}\n${domain}`).values()].sort(
    (a, b) => b.length - a.length,
  )
  const { packageId, domain, app: appLabel } = app![0]!
  return { packageId, domain: domain || null, appLabel, count: app!.length }
}

/** 1 to 3: how busy a day was beside the person's own others, so that whoever begins sees busy days too. */
function createLevels(days: Local[][]): (day: Local[]) => number {
  // With days of 100, 200, 300 and 400 words the steps are 100, 200 and 300, so a day of 200 words
  // is level 2 and one of 400 level 3. The lowest step is the quietest day itself, so none of
  // these days falls below 1.
  const usual = days.map(wordsOf).sort((a, b) => a - b)
  const steps = [0, 1 / 3, 2 / 3].map((share) => usual[Math.floor(share * usual.length)]!)
  return (day) => steps.filter((words) => wordsOf(day) >= words).length
}

/** Days in a row with a dictation: the run that reaches today (or yesterday, today being young), and the longest. */
function streaksOf(days: string[], today: string): { currentStreak: number; longestStreak: number } {
  const active = new Set(days)
  const runTo = (last: string): number => {
    let length = 0
    for (let day = last; active.has(day); day = addDays(day, -1)) length++
    return length
  }
  // The last day of each run, so that a run is measured once. With the 20th, 21st and 23rd active
  // and today the 24th, the runs are 2 and 1 long: the longest is 2, and the current one, reckoned
  // from yesterday, is 1.
  const ends = days.filter((day) => !active.has(addDays(day, 1)))
  return {
    currentStreak: runTo(active.has(today) ? today : addDays(today, -1)),
    longestStreak: Math.max(0, ...ends.map(runTo)),
  }
}

function usageOf(dictations: Local[]) {
  if (dictations.length === 0) return null
  const groups = groupBy(
    dictations,
    ({ app, packageId, domain }) =>
      CATEGORIES.find(({ of }) => !of || of.test(`${app} ${packageId} ${domain}`))!.key,
  )
  const total = wordsOf(dictations)
  return {
    categories: CATEGORIES.map(({ key, label }) => {
      const group = groups.get(key) ?? []
      const words = wordsOf(group)
      return { key, label, percent: Math.round((words / total) * 100), count: group.length, words }
    }),
  }
}

/**
 * Totals and streaks draw on all dictations, while days, usage and monthly words keep to twelve
 * calendar months, this one included. The dictations should come in time order, for the days are
 * listed as they are first met.
 */
export function activityOf(all: Dictation[], localTime: (at: string) => LocalTime, today: string) {
  const thisMonth = today.slice(0, 7)
  const months = Array.from({ length: MONTHS }, (_, index) => addMonths(thisMonth, index - MONTHS + 1))
  const rangeStart = `${months[0]}-01`
  const dictations = all.map((each): Local => ({ ...each, ...localTime(each.at) }))
  const inRange = dictations.filter(({ day }) => day >= rangeStart)
  const byDay = [...groupBy(inRange, ({ day }) => day)]
  const levelOf = createLevels(byDay.map(([, day]) => day))
  // 400 words take 10 minutes to type at 40 a minute; spoken in 180 seconds they save 7 minutes,
  // told as 420 seconds. Speech slower than typing gives 0, not a negative saving.
  const minutes = sum(all, ({ seconds }) => seconds) / 60
  return {
    days: byDay.map(([date, day]) => ({
      date,
      sttSeconds: Math.round(sum(day, ({ seconds }) => seconds)),
      requests: day.length,
      level: levelOf(day),
      peak: peakOf(day),
      topApp: topAppOf(day),
    })),
    stats: {
      totalWordsDictated: wordsOf(all),
      totalApps: groupBy(all, ({ app }) => app).size,
      timeSavedSeconds: Math.max(0, Math.round((wordsOf(all) / TYPED_WORDS_PER_MINUTE - minutes) * 60)),
    },
    today,
    ...streaksOf([...new Set(dictations.map(({ day }) => day))], today),
    dailyWords: byDay.map(([date, day]) => ({ date, words: wordsOf(day) })),
    rangeStart,
    desktopUsage: usageOf(inRange),
    monthlyWords: months.map((month) => ({
      month,
      words: wordsOf(inRange.filter(({ day }) => day.startsWith(month))),
    })),
  }
}
