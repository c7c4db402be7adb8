// How much is left of the talk time that every new account is given, and which banner tells so.

import { DAY_MS } from '../../../../shared/durations'
import { calendarDaysBetween } from '../days'

export const TRIAL_DURATION_DAYS = 14

export interface TrialInput {
  totalGranted: number
  balance: number
  expiresAt: string | null
  /** Whether people are told that the gift is used up or has expired. */
  bannerFlagEnabled: boolean
  graceDaysAfterExpiry: number
}

type TrialStage = 'welcome' | 'unused' | 'inUse' | 'exhausted' | 'expired'

export interface Trial {
  stage: TrialStage
  granted: number
  left: number
  used: number
  /** The days until the gift expires; null when it never does. */
  daysLeft: number | null
}

/** Gives null when there is nothing to tell. */
export function resolveTrial(input: TrialInput, now: number): Trial | null {
  const granted = Math.max(0, input.totalGranted)
  const left = Math.max(0, granted > 0 ? Math.min(input.balance, granted) : input.balance)
  if (granted === 0 && left === 0) return null

  const parsed = Date.parse(input.expiresAt ?? '')
  const expiry = Number.isNaN(parsed) ? null : parsed
  const daysLeft = expiry === null ? null : calendarDaysBetween(now, expiry)
  const used = Math.max(0, granted - left)
  const trial = { granted, left, used, daysLeft }

  if (expiry !== null && expiry <= now) {
    const daysSince = Math.floor((now - expiry) / DAY_MS)
    const isTold = input.bannerFlagEnabled && daysSince <= input.graceDaysAfterExpiry
    return isTold ? { ...trial, stage: 'expired' } : null
  }
  if (left === 0) return input.bannerFlagEnabled ? { ...trial, stage: 'exhausted' } : null
  if (used > 0) return { ...trial, stage: 'inUse' }
  return { ...trial, stage: daysLeft === null || daysLeft >= TRIAL_DURATION_DAYS ? 'welcome' : 'unused' }
}
