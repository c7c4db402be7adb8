import { billingMode } from '../../../shared/credits/balance'
import { creditsPerMinute } from '../../../shared/credits/talk-time'
import { MINUTE_MS } from '../../../shared/durations'
import type { CreditBalanceState, TranscriptionMode } from '../../ipc/schemas'

export const LOW_CREDITS_THRESHOLD = 300
export const CREDITS_ALMOST_OUT_TIER = 100
const CREDITS_OUT_TIER = 0
/** A Pro take may go on for this long after the wallet is used up. */
export const CREDITS_GRACE_PERIOD_MINUTES = 2

/** The lower, the more urgent. */
export type CreditsTier =
  typeof CREDITS_OUT_TIER | typeof CREDITS_ALMOST_OUT_TIER | typeof LOW_CREDITS_THRESHOLD

export function creditsTierFor(signedCredits: number): CreditsTier | null {
  if (signedCredits <= 0) return CREDITS_OUT_TIER
  if (signedCredits < CREDITS_ALMOST_OUT_TIER) return CREDITS_ALMOST_OUT_TIER
  return signedCredits < LOW_CREDITS_THRESHOLD ? LOW_CREDITS_THRESHOLD : null
}

/** The wallet as one figure, below zero when the account is overdrawn. */
export const signedCreditsFrom = (walletCredits: number, overdrawnBy: number): number =>
  overdrawnBy > 0 ? Math.min(walletCredits, -overdrawnBy) : walletCredits

/** How long a take may last; null for no limit. */
export function resolveSessionCreditBudgetMs(
  mode: TranscriptionMode,
  { initialized, walletCredits }: CreditBalanceState,
): number | null {
  if (!initialized || billingMode(mode) === 'everyday') return null
  const paidMinutes = Math.max(0, walletCredits) / creditsPerMinute('pro')
  return (paidMinutes + CREDITS_GRACE_PERIOD_MINUTES) * MINUTE_MS
}
