// May Pro be used now, may Basic, and which of them should really run? Without a usage record, fetched yet or
// not, both are allowed: the backend has the last word anyway.

import type { Usage } from './usage'

/**
 * Must stay readable by `parseStoredModelPreference`, whose type part decides the mode: "cloud"
 * gives Pro, "local" gives Basic.
 */
export const DEFAULT_SONIOX_STT_MODEL = 'cloud:soniox:stt-rt-v5'
export const DEFAULT_MACOS_SPEECH_STT_MODEL = 'local:apple:speech'

const EVERYDAY_WEEKLY_LIMIT_MESSAGE =
  "You've hit your weekly limit. Top up credits to keep dictating in Basic."
export const PRO_NEEDS_CREDITS_MESSAGE =
  "You don't have enough credits for Pro. Top up, or keep dictating in Basic."

/** "soniox" is Pro, "macos-speech" is Basic. */
export type SttMode = 'soniox' | 'macos-speech'
type MaybeUsage = Usage | null | undefined

interface SttModelPreference {
  type: 'cloud' | 'local'
  provider: string
  model: string
  raw: string
}

/**
 * `reason` and `toastMessage` are null exactly when Basic is allowed.
 */
interface EverydayModeAccess {
  canUseEveryday: boolean
  reason: 'weekly_limit_reached' | null
  toastMessage: string | null
  /**
   * Both amounts are 0 when there is no usage record, although Basic is allowed then. Decide by
   * `canUseEveryday`, not by these numbers.
   */
  dailyRemaining: number
  spilloverCredits: number
}

export interface CloudSttAccess {
  normalizedPlan: 'free' | 'pro' | 'enterprise' | 'unknown'
  /**
   * For information only: `canUseCloud` is worked out from the trial and paid balances, not from
   * this.
   */
  totalWordsRemaining: number | null
  canUseCloud: boolean
  reason: 'credits_required' | null
  toastMessage: string | null
}

/** Reads "cloud:soniox:stt-rt-v5": type, provider, and a model that may hold further colons. */
export function parseStoredModelPreference(stored: string | null | undefined): SttModelPreference | null {
  const raw = stored?.trim() ?? ''
  // The first two parts can't hold a colon, so the rest belongs to the model: "cloud:soniox:a:b"
  // gives the model "a:b". Without a match all three are undefined and the type check below
  // returns null.
  const [, type, provider, model] = /^([^:]+):([^:]+):(.+)$/s.exec(raw) ?? []
  // Only the provider is put in lower case; type and model keep theirs, so "Cloud" is no valid
  // type.
  const parsed = { type: type?.trim(), provider: provider?.trim().toLowerCase(), model: model?.trim(), raw }
  if (parsed.type !== 'cloud' && parsed.type !== 'local') return null
  // The pattern lets a part of mere blanks through, which is empty after trimming.
  if (!parsed.provider || !parsed.model) return null
  return parsed as SttModelPreference
}

/**
 * Only the type counts here. Provider and model are dropped, so saving the mode again writes the
 * default model in place of another one.
 */
export function resolveUserSttPreference(stored: string | null | undefined): { mode: SttMode } | null {
  const preference = parseStoredModelPreference(stored)
  return preference && { mode: preference.type === 'cloud' ? 'soniox' : 'macos-speech' }
}

export const getDefaultSttPreference = (): { mode: SttMode } => ({ mode: 'soniox' })

export const serializeUserSttPreference = (mode: string): string =>
  mode === 'soniox' ? DEFAULT_SONIOX_STT_MODEL : DEFAULT_MACOS_SPEECH_STT_MODEL

/**
 * The result is only reported; no access rule in this module depends on the plan.
 */
function normalizeSubscriptionPlan(plan: string | null | undefined): CloudSttAccess['normalizedPlan'] {
  const name = plan?.trim().toLowerCase()
  return name === 'free' || name === 'pro' || name === 'enterprise' ? name : 'unknown'
}

const atLeastZero = (value: number | null | undefined): number => Math.max(0, value ?? 0)

export const resolveTrialBalance = (usage: MaybeUsage): number => atLeastZero(usage?.billing?.trial?.balance)

export function resolvePaidCreditsBalance(usage: MaybeUsage): number {
  // Once the newer record exists it decides alone, even with a balance of 0; the older fields are
  // not asked.
  if (usage?.billing?.credits) return atLeastZero(usage.billing.credits.balance)
  const legacy = usage?.credits
  // The older fields are alternatives, so the largest counts and they are not summed: 5 and 3 give
  // 5.
  return Math.max(0, legacy?.creditWordsAvailable ?? 0, legacy?.wordsAvailable ?? 0, legacy?.balance ?? 0)
}

export function resolveOverdrawnCredits(usage: MaybeUsage): number {
  // A negative raw balance is the debt: -120 gives 120, while 300 turns into -300 and ends as 0. A
  // given `overdrawnBy` goes first, even when it is 0.
  const { overdrawnBy, rawBalance } = usage?.billing?.credits ?? {}
  return atLeastZero(overdrawnBy ?? (rawBalance === undefined ? 0 : -rawBalance))
}

/** What Basic may use once the day's own pool is empty. */
export const resolveSpilloverCredits = (usage: MaybeUsage): number =>
  resolvePaidCreditsBalance(usage) + resolveTrialBalance(usage)

/**
 * 600 seconds for a balance of 400 make 1.5 per credit. A balance of zero or less gives null,
 * which also avoids dividing by zero.
 */
export function resolveWalletSecondsPerCredit(usage: MaybeUsage): number | null {
  const { balance = 0, talkTimeSeconds = null } = usage?.credits ?? {}
  return talkTimeSeconds !== null && talkTimeSeconds >= 0 && balance > 0 ? talkTimeSeconds / balance : null
}

export function resolveDailyRemaining(usage: MaybeUsage): number {
  const daily = usage?.billing?.daily
  const limit = atLeastZero(daily?.limit)
  // Without a usable remainder it is limit minus use: 2000 with 2300 used gives 0, not -300.
  if (!Number.isFinite(daily?.remaining)) return atLeastZero(limit - atLeastZero(daily?.usedToday))
  const remaining = daily?.remaining as number
  // A limit of zero means that the backend named none.
  return atLeastZero(limit === 0 ? remaining : Math.min(remaining, limit))
}

const resolveTotalWordsRemaining = (usage: MaybeUsage): number | null =>
  usage?.remainingWords ?? usage?.credits?.totalWordsRemaining ?? null

/** Whether the wallet can pay for Pro; the daily pool is for Basic alone. */
const hasUsableCredits = (usage: MaybeUsage): boolean =>
  !usage || resolveTrialBalance(usage) + resolvePaidCreditsBalance(usage) > 0

/**
 * Basic draws on the day's pool, the paid credits and the trial, so it can still be open when Pro
 * is not: a daily remainder of 1 is enough.
 */
export function getEverydayModeAccess(usage: MaybeUsage): EverydayModeAccess {
  const dailyRemaining = usage ? resolveDailyRemaining(usage) : 0
  const spilloverCredits = usage ? resolveSpilloverCredits(usage) : 0
  const canUseEveryday = !usage || dailyRemaining > 0 || spilloverCredits > 0
  return {
    canUseEveryday,
    reason: canUseEveryday ? null : 'weekly_limit_reached',
    toastMessage: canUseEveryday ? null : EVERYDAY_WEEKLY_LIMIT_MESSAGE,
    dailyRemaining,
    spilloverCredits,
  }
}

export function getCloudSttAccess(usage: MaybeUsage): CloudSttAccess {
  const canUseCloud = hasUsableCredits(usage)
  return {
    normalizedPlan: normalizeSubscriptionPlan(usage?.plan),
    totalWordsRemaining: resolveTotalWordsRemaining(usage),
    canUseCloud,
    reason: canUseCloud ? null : 'credits_required',
    toastMessage: canUseCloud ? null : PRO_NEEDS_CREDITS_MESSAGE,
  }
}

/** The preferred mode, or Basic when Pro can't be paid for. */
export function resolveEffectiveSttMode(stored: string | null | undefined, usage: MaybeUsage): SttMode {
  // A missing or unreadable preference counts as Pro, so only the wallet can then lead to Basic.
  const preferred = resolveUserSttPreference(stored) ?? getDefaultSttPreference()
  return getCloudSttAccess(usage).canUseCloud ? preferred.mode : 'macos-speech'
}
