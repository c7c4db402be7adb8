/*
 * Turns the state of the credits into the card the user sees. A low balance gives a warning with
 * the talk time left; a refused take goes through resolveOutOfCreditsCard, which tests for an
 * overdraft first and then for whether Basic is available. Its dropToEveryday tells the caller
 * whether to go on in Basic, as nothing here changes the mode itself.
 */
import { billingMode } from '../../../shared/credits/balance'
import { creditsToTalkTimeSeconds, formatTalkTime } from '../../../shared/credits/talk-time'
import type { CreditBalanceState, TranscriptionMode } from '../../ipc/schemas'
import {
  ALMOST_OUT_CREDITS_TOAST,
  LOW_CREDITS_FOOTER,
  LOW_CREDITS_TOAST,
  NEGATIVE_CREDITS_NOTE,
  NEGATIVE_CREDITS_TOAST,
  OUT_OF_CREDITS_FOOTER,
  OUT_OF_CREDITS_NOTE,
  OUT_OF_CREDITS_TOAST,
  OUT_OF_FREE_CREDITS_FOOTER,
  OUT_OF_FREE_CREDITS_TOAST,
  SWITCHED_TO_EVERYDAY_FOOTER,
  SWITCHED_TO_EVERYDAY_TOAST,
} from '../texts/texts'
import { CREDITS_ALMOST_OUT_TIER, type CreditsTier, signedCreditsFrom } from './tiers'

export interface CreditsCard {
  title: string
  footerText: string
  creditsNote: string | null
  creditsVariant: 'low' | 'out' | 'negative' | 'free-out' | 'everyday'
  /** Shown even while the widget is to show nothing. */
  force: boolean
}

export const FREE_CREDITS_OUT_CARD: CreditsCard = {
  title: OUT_OF_FREE_CREDITS_TOAST,
  footerText: OUT_OF_FREE_CREDITS_FOOTER,
  creditsNote: null,
  creditsVariant: 'free-out',
  force: true,
}

const SWITCHED_TO_BASIC_CARD: CreditsCard = {
  title: SWITCHED_TO_EVERYDAY_TOAST,
  footerText: SWITCHED_TO_EVERYDAY_FOOTER,
  creditsNote: null,
  creditsVariant: 'everyday',
  force: true,
}

const OUT_OF_CREDITS_CARD: CreditsCard = {
  title: OUT_OF_CREDITS_TOAST,
  footerText: OUT_OF_CREDITS_FOOTER,
  creditsNote: OUT_OF_CREDITS_NOTE,
  creditsVariant: 'out',
  force: true,
}

export function buildLowCreditsCard(
  tier: CreditsTier,
  credits: number,
  secondsPerCredit: number | null,
  effectiveMode: TranscriptionMode,
): CreditsCard {
  // The mode sets the rate, so the same credits give different times: with secondsPerCredit null,
  // 250 credits are 1 min in macos-speech but 52 sec in soniox.
  const talkTime = creditsToTalkTimeSeconds(credits, secondsPerCredit, billingMode(effectiveMode))
  // The one card that isn't forced: it merely warns, so it gives way when the widget is to show
  // nothing.
  return {
    title: tier === CREDITS_ALMOST_OUT_TIER ? ALMOST_OUT_CREDITS_TOAST : LOW_CREDITS_TOAST,
    footerText: LOW_CREDITS_FOOTER,
    creditsNote: `${formatTalkTime(talkTime)} of talk time left`,
    creditsVariant: 'low',
    force: false,
  }
}

export function buildNegativeCreditsFooter(
  overdraft: number,
  everydayAvailable: boolean,
  secondsPerCredit: number | null,
): string {
  // The overdraft comes in as a positive number and is told at the Pro rate: 570 credits are 2 min
  // when secondsPerCredit is null.
  const talkTime = formatTalkTime(creditsToTalkTimeSeconds(overdraft, secondsPerCredit, 'pro'))
  const next = everydayAvailable
    ? 'Keep dictating in Basic, or top up to get Pro back.'
    : OUT_OF_CREDITS_FOOTER
  return `You're ${talkTime} overdrawn. ${next}`
}

const buildNegativeCreditsCard = (
  overdraft: number,
  everydayAvailable: boolean,
  secondsPerCredit: number | null,
): CreditsCard => ({
  title: NEGATIVE_CREDITS_TOAST,
  footerText: buildNegativeCreditsFooter(overdraft, everydayAvailable, secondsPerCredit),
  creditsNote: everydayAvailable ? null : NEGATIVE_CREDITS_NOTE,
  creditsVariant: 'negative',
  force: true,
})

/** What to show, and whether to go on in Basic, when credits don't allow what the user asked for. */
export function resolveOutOfCreditsCard({
  everydayAvailable,
  usageOverdrawnCredits,
  balance,
  effectiveMode,
}: {
  everydayAvailable: boolean
  usageOverdrawnCredits: number
  balance: CreditBalanceState
  effectiveMode: TranscriptionMode
}): { card: CreditsCard | null; dropToEveryday: boolean } {
  const signed = signedCreditsFrom(balance.walletCredits, balance.overdrawnBy)
  // The larger debt wins. A usage figure of 12 with a wallet of 50 gives max(12, -50) = 12, so the
  // negative card is shown although the wallet is above zero.
  const overdraft = Math.max(usageOverdrawnCredits, -signed)
  // False in a mode already billed as everyday, where there is nothing to drop to.
  const dropToEveryday = everydayAvailable && billingMode(effectiveMode) !== 'everyday'
  if (overdraft > 0) {
    const card = buildNegativeCreditsCard(overdraft, everydayAvailable, balance.walletSecondsPerCredit)
    return { card, dropToEveryday }
  }
  if (!everydayAvailable) return { card: OUT_OF_CREDITS_CARD, dropToEveryday }
  // A null card means the user is already in Basic and can go on, so there is nothing to tell.
  return { card: dropToEveryday ? SWITCHED_TO_BASIC_CARD : null, dropToEveryday }
}
