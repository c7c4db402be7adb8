import {
  resolveOverdrawnCredits,
  resolveSpilloverCredits,
  resolveWalletSecondsPerCredit,
} from '../../../../shared/account/access'
import type { Usage } from '../../../../shared/account/usage'
import { type BillingMode, creditsToTalkTimeSeconds } from '../../../../shared/credits/talk-time'

export interface WalletMeter {
  /** Trial and paid credits together. */
  balance: number
  overdrawnBy: number
  /** The balance with what is owed: below zero when the account is overdrawn. */
  signedBalance: number
  secondsPerCredit: number | null
  /** The mode in force, in whose time the wallet is shown, as it is everywhere in the window. */
  mode: BillingMode
  talkTimeSeconds: number
  isLoaded: boolean
}

export function resolveWalletMeter(usage: Usage | null | undefined, mode: BillingMode): WalletMeter {
  const balance = resolveSpilloverCredits(usage)
  const overdrawnBy = resolveOverdrawnCredits(usage)
  const signedBalance = balance - overdrawnBy
  const secondsPerCredit = resolveWalletSecondsPerCredit(usage)
  return {
    balance,
    overdrawnBy,
    signedBalance,
    secondsPerCredit,
    mode,
    talkTimeSeconds: creditsToTalkTimeSeconds(signedBalance, secondsPerCredit, mode),
    isLoaded: Boolean(usage),
  }
}
