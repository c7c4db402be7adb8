import { billingMode } from '../../../shared/credits/balance'
import type { CreditBalanceState, TranscriptionMode } from '../../ipc/schemas'
import type { CreditsNudgeLatches } from '../ports'
import { type CreditsTier, creditsTierFor, signedCreditsFrom } from './tiers'

/** Between a charge and the word about it; a further change of the balance decides anew. */
export const CREDITS_NUDGE_DELAY_MS = 2000

export type CreditsNudge = { kind: 'free-out' } | { kind: 'tier'; tier: CreditsTier; credits: number }

interface NudgeInput {
  balance: CreditBalanceState
  effectiveMode: TranscriptionMode
  latches: CreditsNudgeLatches
  /** Something was charged since the last word about credits. */
  armed: boolean
}

/** Whether the user is to hear about the balance now. Each tier is announced once, until the balance has risen above it. */
export function decideCreditsNudge({ balance, effectiveMode, latches, armed }: NudgeInput): {
  latches: CreditsNudgeLatches
  pending: CreditsNudge | null
} {
  if (!balance.initialized) return { latches, pending: null }
  const credits = signedCreditsFrom(balance.walletCredits, balance.overdrawnBy)
  const tier = creditsTierFor(credits)
  const hasRisen = latches.tier !== null && (tier === null || tier > latches.tier)
  const next: CreditsNudgeLatches = {
    tier: hasRisen ? tier : latches.tier,
    freeCreditsOut: latches.freeCreditsOut && balance.dailyRemaining <= 0,
  }
  if (!armed) return { latches: next, pending: null }

  const freePoolSpent =
    balance.dailyRemaining <= 0 && credits > 0 && billingMode(effectiveMode) === 'everyday'
  if (freePoolSpent && !next.freeCreditsOut) return { latches: next, pending: { kind: 'free-out' } }
  if (tier !== null && (next.tier === null || tier < next.tier)) {
    return { latches: next, pending: { kind: 'tier', tier, credits } }
  }
  return { latches: next, pending: null }
}
