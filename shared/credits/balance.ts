// The estimate of what is left of the account's credits. The backend keeps the real figures; between two looks
// at them each charge is subtracted here, so that a take shows its effect at once. Pure: state in, state out.

import {
  resolveDailyRemaining,
  resolvePaidCreditsBalance,
  resolveTrialBalance,
  resolveWalletSecondsPerCredit,
} from '../account/access'
import type { Usage } from '../account/usage'
import { type BillingMode, CREDITS_PER_WORD, creditsToTalkTimeSeconds } from './talk-time'

export interface CreditBalanceState {
  /** False until the first figures came from the backend: charges before that are ignored. */
  initialized: boolean
  /** Trial plus paid credits: what pays for Pro. */
  walletCredits: number
  trialCredits: number
  trialExpiresAt: string | null
  paidCredits: number
  isOverdrawn: boolean
  overdrawnBy: number
  totalWordsRemaining: number
  walletSecondsPerCredit: number | null
  hasProEligibleCredits: boolean
  /** What pays for Basic first, until it flows over into the wallet. */
  dailyRemaining: number
  dailyLimit: number
  dailyResetAt: string | null
}

export interface CreditCharge {
  rawTranscript: string
  /** Null for work on existing text, which needs no take. */
  mode: 'soniox' | 'local' | 'macos-speech' | null
  /** Absent for a dictated take. */
  billing?: 'post_processing' | 'voice_command' | 'prompt_enhance'
}

export const MIN_CREDITS_PER_REQUEST: Record<BillingMode, number> = { pro: 20, everyday: 15 }
export const PROMPT_ENHANCE_MULTIPLIER = 0.5
export const DEFAULT_DAILY_LIMIT = 2000

export const INITIAL_CREDIT_BALANCE_STATE: CreditBalanceState = {
  initialized: false,
  walletCredits: 0,
  trialCredits: 0,
  trialExpiresAt: null,
  paidCredits: 0,
  isOverdrawn: false,
  overdrawnBy: 0,
  totalWordsRemaining: DEFAULT_DAILY_LIMIT,
  walletSecondsPerCredit: null,
  hasProEligibleCredits: false,
  dailyRemaining: DEFAULT_DAILY_LIMIT,
  dailyLimit: DEFAULT_DAILY_LIMIT,
  dailyResetAt: null,
}

export const billingMode = (mode: CreditCharge['mode']): BillingMode =>
  mode === 'macos-speech' || mode === 'local' ? 'everyday' : 'pro'

/** The seconds that somebody can still talk in a mode. Basic uses up its free talk time before it draws on the wallet. */
export function talkTimeLeft(
  { dailyRemaining, walletCredits, overdrawnBy, walletSecondsPerCredit }: CreditBalanceState,
  mode: BillingMode,
): number {
  if (mode === 'everyday' && dailyRemaining > 0) return creditsToTalkTimeSeconds(dailyRemaining, null, mode)
  return creditsToTalkTimeSeconds(walletCredits - overdrawnBy, walletSecondsPerCredit, mode)
}

/** Charges whose price does not depend on the words: the backend is asked for the true balance after them. */
export const isCostBilledCharge = ({ billing }: CreditCharge): boolean =>
  billing === 'post_processing' || billing === 'voice_command'

export function countWords(text: string): number {
  return text.trim() === '' ? 0 : text.trim().split(/\s+/).length
}

export function estimateCreditsCharge({ rawTranscript, mode, billing }: CreditCharge): number {
  const words = countWords(rawTranscript)
  if (words === 0) return 0
  const minimum = MIN_CREDITS_PER_REQUEST[billingMode(mode)]
  switch (billing) {
    case 'prompt_enhance':
      return Math.ceil(words * PROMPT_ENHANCE_MULTIPLIER)
    case 'post_processing':
      return MIN_CREDITS_PER_REQUEST.everyday
    case 'voice_command':
      return minimum
    default:
      return Math.max(minimum, Math.ceil(words * CREDITS_PER_WORD[billingMode(mode)]))
  }
}

function wallet(trialCredits: number, paidCredits: number) {
  const walletCredits = trialCredits + paidCredits
  return {
    trialCredits,
    paidCredits,
    walletCredits,
    isOverdrawn: walletCredits < 0,
    hasProEligibleCredits: walletCredits > 0,
  }
}

export function applyCreditBalanceDeduction(
  state: CreditBalanceState,
  charge: CreditCharge,
): CreditBalanceState {
  const cost = state.initialized ? estimateCreditsCharge(charge) : 0
  if (cost <= 0) return state

  const daily =
    charge.billing === 'post_processing' ||
    charge.billing === 'prompt_enhance' ||
    billingMode(charge.mode) === 'everyday'
  const fromDaily = daily ? Math.min(cost, state.dailyRemaining) : 0
  const fromWallet = cost - fromDaily
  const fromTrial = Math.min(fromWallet, state.trialCredits)
  // What the wallet can't cover is dropped: only the backend may say that an account is overdrawn.
  const fromPaid = Math.min(fromWallet - fromTrial, Math.max(0, state.paidCredits))
  return {
    ...state,
    totalWordsRemaining: Math.max(0, state.totalWordsRemaining - cost),
    dailyRemaining: state.dailyRemaining - fromDaily,
    ...(fromWallet > 0 && wallet(state.trialCredits - fromTrial, state.paidCredits - fromPaid)),
  }
}

export function seedCreditBalance(_state: CreditBalanceState, usage: Usage): CreditBalanceState {
  const { billing, credits } = usage
  const trialCredits = resolveTrialBalance(usage)
  const paidCredits = resolvePaidCreditsBalance(usage)
  const walletCredits = trialCredits + paidCredits
  const overdrawnBy = Math.max(0, billing?.credits.overdrawnBy ?? 0)
  const isOverdrawn = overdrawnBy > 0 || credits?.isOverdrawn === true
  const reportedRemaining = resolveDailyRemaining(usage)
  // A limit of zero means that the backend named none.
  const dailyLimit =
    billing && billing.daily.limit >= 1
      ? billing.daily.limit
      : Math.max(DEFAULT_DAILY_LIMIT, billing ? reportedRemaining : 0)
  const dailyRemaining = Math.min(reportedRemaining, dailyLimit)
  const wordsLeft =
    credits?.totalWordsRemaining ?? usage.remainingWords ?? dailyRemaining + Math.max(0, walletCredits)
  return {
    initialized: true,
    walletCredits,
    trialCredits,
    trialExpiresAt: billing?.trial.expiresAt ?? null,
    paidCredits,
    isOverdrawn,
    overdrawnBy,
    totalWordsRemaining: Math.max(0, wordsLeft),
    walletSecondsPerCredit: resolveWalletSecondsPerCredit(usage),
    hasProEligibleCredits: walletCredits > 0 && !isOverdrawn,
    dailyRemaining,
    dailyLimit,
    dailyResetAt: usage.resetsAt || billing?.daily.resetAt || null,
  }
}

/** The backend refused a request for lack of credits and may have said how many there are. */
export function forceCreditBalanceExhausted(
  state: CreditBalanceState,
  balance: number | null,
): CreditBalanceState {
  let paid = state.paidCredits
  if (balance !== null && Number.isFinite(balance)) paid = paid < 0 ? Math.min(paid, balance) : balance
  return { ...state, initialized: true, ...wallet(0, paid) }
}

export type CreditChangeType = 'spend' | 'denied' | 'sync'

interface CreditBalanceChange {
  pool: 'pro' | 'everyday'
  change_type: 'spend' | 'denied' | 'refill'
  amount: number
  balance_before: number
  balance_after: number
  is_overdrawn: boolean
  overdrawn_by: number
}

export function diffCreditBalance(
  type: CreditChangeType,
  before: CreditBalanceState,
  after: CreditBalanceState,
): CreditBalanceChange[] {
  if (!before.initialized) return []
  const pools = [
    { pool: 'pro', was: before.walletCredits, is: after.walletCredits },
    { pool: 'everyday', was: before.dailyRemaining, is: after.dailyRemaining },
  ] as const
  return pools
    .filter(({ was, is }) => was !== is)
    .map(({ pool, was, is }) => ({
      pool,
      change_type: type !== 'sync' ? type : is > was ? 'refill' : 'spend',
      amount: is - was,
      balance_before: was,
      balance_after: is,
      is_overdrawn: after.isOverdrawn,
      overdrawn_by: after.overdrawnBy,
    }))
}
