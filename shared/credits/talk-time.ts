// Credits and words as time to talk.

import type { UsageRates } from '../account/usage'

export type BillingMode = 'pro' | 'everyday'

export const PRO_CREDIT_MULTIPLIER = 1.9
export const CREDITS_PER_WORD: Record<BillingMode, number> = { everyday: 1, pro: PRO_CREDIT_MULTIPLIER }
export const WORDS_PER_MINUTE = 150

/** The backend's own price where it sends one. */
export function creditsPerMinute(mode: BillingMode, rates?: UsageRates | null): number {
  if (rates) return mode === 'pro' ? rates.creditsPerMinute : rates.everydayCreditsPerMinute
  // Written out: 1.9 times 150 is a little less than 285 in floating point.
  return mode === 'pro' ? 285 : 150
}

interface TalkTimePart {
  value: number
  unit: 'sec' | 'min' | 'hr' | 'hrs'
}

/** Whole hours and minutes; seconds only below a minute. */
export function splitTalkTime(seconds: number): TalkTimePart[] {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.trunc(seconds)) : 0
  const hours = Math.floor(whole / 3600)
  const minutes = Math.floor((whole % 3600) / 60)
  const minutesPart: TalkTimePart[] = minutes > 0 ? [{ value: minutes, unit: 'min' }] : []
  if (hours > 0) return [{ value: hours, unit: hours === 1 ? 'hr' : 'hrs' }, ...minutesPart]
  return minutes > 0 ? minutesPart : [{ value: whole, unit: 'sec' }]
}

export const formatTalkTime = (seconds: number): string =>
  splitTalkTime(seconds)
    .map(({ value, unit }) => `${value} ${unit}`)
    .join(' ')

/** The backend names its own rate for Pro alone. */
export function creditsToTalkTimeSeconds(
  credits: number,
  proSecondsPerCredit: number | null,
  mode: BillingMode,
): number {
  const available = Math.max(0, credits)
  if (proSecondsPerCredit !== null && mode === 'pro') return available * proSecondsPerCredit
  // Dividing first: the other order is a second off for some values.
  return Math.floor((available / creditsPerMinute(mode)) * 60)
}

const creditsToTalkMinutes = (credits: number, mode: BillingMode, rates?: UsageRates | null): number =>
  Math.floor(Math.max(0, credits) / creditsPerMinute(mode, rates))

const wordsToTalkSeconds = (words: number): number =>
  Number.isFinite(words) ? Math.round((Math.max(0, words) / WORDS_PER_MINUTE) * 60) : 0

export const formatTalkMinutes = (minutes: number): string =>
  formatTalkTime(Math.max(0, Math.round(minutes)) * 60)

export const formatCreditsAsTalkTime = (
  credits: number,
  mode: BillingMode,
  rates?: UsageRates | null,
): string => formatTalkMinutes(creditsToTalkMinutes(credits, mode, rates))

/** What somebody has left, or has used: to the second below a minute, where whole minutes would say that it is nothing. */
export const formatBalance = (credits: number, mode: BillingMode): string =>
  formatTalkTime(creditsToTalkTimeSeconds(credits, null, mode))

export function formatWordsAsTalkTime(words: number): string {
  const seconds = wordsToTalkSeconds(words)
  return seconds < 60 ? formatTalkTime(seconds) : formatTalkMinutes(seconds / 60)
}
