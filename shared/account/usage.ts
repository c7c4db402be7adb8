// The account's use of the current week and what is left of its credits.

import { asRecord, type Fields, finiteOrNull } from '../backend/read'
import { type ApiFetch, buildHeaders, readData } from '../backend/request'
import { backendUrl } from '../build-settings'

interface UsageCredits {
  balance: number
  wordsAvailable: number
  planWordsRemaining: number
  creditWordsAvailable: number
  totalWordsRemaining: number
  isOverdrawn: boolean
  talkTimeSeconds: number | null
}

/** Credits per minute of talk, as the backend prices them. */
export interface UsageRates {
  creditsPerMinute: number
  everydayCreditsPerMinute: number
}

/** The three pools that pay for takes. */
interface UsageBilling {
  daily: { limit: number; remaining: number; usedToday: number; resetAt: string | null }
  credits: {
    balance: number
    rawBalance?: number
    overdrawnBy?: number
    usedToday: number
    lifetimePurchased: number
    lifetimeUsed: number
  }
  trial: { totalGranted: number; balance: number; expiresAt: string | null; isActive: boolean }
}

export interface Usage {
  hoursUsed: number
  requests: number
  costUSD: number
  inputTokens: number
  outputTokens: number
  rawTranscriptionTokens: number
  inputCostUSD: number
  outputCostUSD: number
  resetsAt: string
  weekStartDate: string
  weekEndDate: string
  monthStartDate: string
  monthEndDate: string
  year: number
  month: number
  limitHours: number | null
  usageSummary: string
  limitWords: number | null
  usedWords: number | null
  plan: string
  remainingWords: number | null
  limitProWeightedWords: number | null
  proWeightedWordsUsed: number | null
  proIncludedWeightedWordsRemaining: number | null
  proWeightedOverageBeyondIncluded: number | null
  proSttWeightedWords: number | null
  credits: UsageCredits | null
  rates: UsageRates | null
  billing: UsageBilling | null
}

export function toNumberOrZero(value: unknown): number {
  const number = typeof value === 'string' ? Number(value.trim()) : value
  return Number.isFinite(number) ? (number as number) : 0
}

const textOr = <T>(value: unknown, fallback: T): string | T => (typeof value === 'string' ? value : fallback)

function readCredits(value: unknown, remainingWords: number | null): UsageCredits | null {
  const credits = asRecord(value)
  if (!credits && remainingWords === null) return null
  const { balance, wordsAvailable, planWordsRemaining, creditWordsAvailable, totalWordsRemaining } =
    credits ?? {}
  return {
    balance: toNumberOrZero(balance),
    wordsAvailable: toNumberOrZero(wordsAvailable),
    planWordsRemaining: toNumberOrZero(planWordsRemaining),
    creditWordsAvailable: toNumberOrZero(creditWordsAvailable),
    totalWordsRemaining:
      finiteOrNull(totalWordsRemaining) ??
      remainingWords ??
      Math.max(toNumberOrZero(balance), toNumberOrZero(wordsAvailable)),
    isOverdrawn: Boolean(credits?.isOverdrawn),
    talkTimeSeconds: finiteOrNull(credits?.talkTimeSeconds),
  }
}

function readRates(value: unknown): UsageRates | null {
  const rates = asRecord(value)
  const pro = finiteOrNull(rates?.creditsPerMinute) ?? 0
  const everyday = finiteOrNull(rates?.everydayCreditsPerMinute) ?? 0
  return pro > 0 && everyday > 0 ? { creditsPerMinute: pro, everydayCreditsPerMinute: everyday } : null
}

function readBilling(value: unknown): UsageBilling | null {
  const { daily, credits, trial } = asRecord(value) ?? {}
  if (![daily, credits, trial].some(asRecord)) return null
  const day = asRecord(daily) ?? {}
  const paid = asRecord(credits) ?? {}
  const gift = asRecord(trial) ?? {}
  return {
    daily: {
      limit: toNumberOrZero(day.limit),
      remaining: toNumberOrZero(day.remaining),
      usedToday: toNumberOrZero(day.usedToday),
      resetAt: textOr(day.resetAt, null),
    },
    credits: {
      balance: toNumberOrZero(paid.balance),
      rawBalance: finiteOrNull(paid.rawBalance) ?? undefined,
      overdrawnBy: finiteOrNull(paid.overdrawnBy) ?? undefined,
      usedToday: toNumberOrZero(paid.usedToday),
      lifetimePurchased: toNumberOrZero(paid.lifetimePurchased),
      lifetimeUsed: toNumberOrZero(paid.lifetimeUsed),
    },
    trial: {
      totalGranted: toNumberOrZero(gift.totalGranted),
      balance: toNumberOrZero(gift.balance),
      expiresAt: textOr(gift.expiresAt, null),
      isActive: Boolean(gift.isActive),
    },
  }
}

export function parseUsage(data: Fields): Usage {
  const remainingWords = finiteOrNull(data.remainingWords)
  return {
    hoursUsed: toNumberOrZero(data.sttHoursUsed ?? data.hoursUsed),
    requests: toNumberOrZero(data.requests),
    costUSD: toNumberOrZero(data.cloudSTTCost ?? data.costUSD),
    inputTokens: toNumberOrZero(data.inputTokens),
    outputTokens: toNumberOrZero(data.outputTokens),
    // The backend's own spelling first.
    rawTranscriptionTokens: toNumberOrZero(data.rawTrancriptionToken ?? data.rawTranscriptionToken),
    inputCostUSD: toNumberOrZero(data.inputCostUSD),
    outputCostUSD: toNumberOrZero(data.outputCostUSD),
    resetsAt: textOr(data.resetsAt, ''),
    weekStartDate: textOr(data.weekStartDate, ''),
    weekEndDate: textOr(data.weekEndDate, ''),
    monthStartDate: textOr(data.monthStartDate, ''),
    monthEndDate: textOr(data.monthEndDate, ''),
    year: toNumberOrZero(data.year),
    month: toNumberOrZero(data.month),
    limitHours: finiteOrNull(data.limitHours),
    usageSummary: textOr(data.usageSummary, ''),
    limitWords: finiteOrNull(data.limitWords),
    usedWords: finiteOrNull(data.usedWords),
    plan: textOr(data.subscription, textOr(data.plan, 'free')),
    remainingWords,
    limitProWeightedWords: finiteOrNull(data.limitProWeightedWords),
    proWeightedWordsUsed: finiteOrNull(data.proWeightedWordsUsed),
    proIncludedWeightedWordsRemaining: finiteOrNull(data.proIncludedWeightedWordsRemaining),
    proWeightedOverageBeyondIncluded: finiteOrNull(data.proWeightedOverageBeyondIncluded),
    proSttWeightedWords: finiteOrNull(data.proSttWeightedWords),
    credits: readCredits(data.credits, remainingWords),
    rates: readRates(data.rates),
    billing: readBilling(data.billing),
  }
}

/**
 * Null when the reply does not say what is left: that is not the same as nothing, and keeps nobody from dictating.
 * Rejects when the request failed.
 */
export async function fetchUsage(apiFetch: ApiFetch): Promise<Usage | null> {
  const response = await apiFetch(backendUrl('/usage/?period=week'), { headers: buildHeaders() })
  if (!response.ok) throw new Error(`Failed to load usage (${response.status}).`)
  const usage = parseUsage(asRecord(await readData(response)) ?? {})
  return usage.credits || usage.billing ? usage : null
}
