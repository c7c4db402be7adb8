import {
  resolveOverdrawnCredits,
  resolveSpilloverCredits,
  resolveWalletSecondsPerCredit,
} from '../../../../shared/account/access'
import type { Usage } from '../../../../shared/account/usage'
import { creditsToTalkTimeSeconds } from '../../../../shared/credits/talk-time'

export interface WalletMeter {
  /** Trial and paid credits together. */
  balance: number
  overdrawnBy: number
  /** The balance with what is owed: below zero when the account is overdrawn. */
  signedBalance: number
  secondsPerCredit: number | null
  talkTimeSeconds: number
  isLoaded: boolean
}

export function resolveWalletMeter(usage: Usage | null | undefined): WalletMeter {
  const balance = resolveSpilloverCredits(usage)
  const overdrawnBy = resolveOverdrawnCredits(usage)
  const signedBalance = balance - overdrawnBy
  const secondsPerCredit = resolveWalletSecondsPerCredit(usage)
  return {
    balance,
    overdrawnBy,
    signedBalance,
    secondsPerCredit,
    talkTimeSeconds: creditsToTalkTimeSeconds(Math.max(0, signedBalance), secondsPerCredit, 'pro'),
    isLoaded: Boolean(usage),
  }
}
