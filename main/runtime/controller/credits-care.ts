import { billingMode, type CreditCharge } from '../../../shared/credits/balance'
import type { UsageAccess } from '../../backend/account/snapshot'
import type { TranscriptionMode } from '../../ipc/schemas'
import {
  buildLowCreditsCard,
  type CreditsCard,
  FREE_CREDITS_OUT_CARD,
  resolveOutOfCreditsCard,
} from '../credits/cards'
import { CREDITS_NUDGE_DELAY_MS, type CreditsNudge, decideCreditsNudge } from '../credits/nudge'
import { creditsTierFor, LOW_CREDITS_THRESHOLD, signedCreditsFrom } from '../credits/tiers'
import type { CreditsNudgeLatches } from '../ports'
import type { DictationControllerContext } from './context'

const isBasic = (mode: TranscriptionMode) => billingMode(mode) === 'everyday'

export type CreditsCare = ReturnType<typeof createCreditsCare>

/** Charges, and what the user is told about credits: that they run low, are spent, or that Basic took over. */
export function createCreditsCare(ctx: DictationControllerContext) {
  const { accountData, analytics, clock, credits, mode, settings } = ctx.deps
  let nudgeKey: string | null = null
  /** What is to be said of credits when its turn comes, unless something else is by then. */
  let due: CreditsNudge | null = null

  const showCard = ({ title, ...card }: CreditsCard) =>
    ctx.presenter.showDialog(title, { ...card, persist: true })

  /** Goes on in Basic, and tells whether that runs now. */
  async function dropToEverydayMode(): Promise<boolean> {
    void accountData.refresh(['usage'])
    if (isBasic(mode.getMode())) return true
    const { walletCredits, dailyRemaining } = credits.getState()
    analytics.capture('credit_limit_hit', {
      limit_type: 'wallet',
      action_taken: 'fell_back_to_everyday',
      session_id: ctx.s.take?.recording.uid ?? '0',
      switched_from: 'pro',
      switched_to: 'everyday',
      wallet_credits: walletCredits,
      daily_remaining: dailyRemaining,
    })
    await mode.setMode('macos-speech')
    return isBasic(mode.getMode())
  }

  /** There is new free talk time: what was left before says nothing, until the account has been read again. */
  const isFreeTimeRenewed = (): boolean => Date.parse(credits.getState().dailyResetAt ?? '') <= clock.now()

  /**
   * The verdict is the one from before a refusal, which has changed it since. It names Basic as soon as the wallet
   * is empty, also while Pro still runs: the running mode counts as well.
   */
  async function showOutOfCreditsDialog(
    refused: { mode?: TranscriptionMode; usage?: UsageAccess; isSaved?: boolean } = {},
  ): Promise<void> {
    const { usage = accountData.get().usage } = refused
    const basicRefused = refused.mode !== undefined && isBasic(refused.mode)
    const modes = [refused.mode ?? mode.getMode(), mode.getMode(), usage.effectiveSttMode]
    const wasPro = !modes.every(isBasic)
    const decide = (everydayAvailable: boolean) =>
      resolveOutOfCreditsCard({
        everydayAvailable,
        usageOverdrawnCredits: usage.overdrawnCredits,
        balance: credits.getState(),
        effectiveMode: wasPro ? 'soniox' : 'macos-speech',
      })
    let { card, dropToEveryday } = decide(usage.canUseEveryday && !basicRefused)
    if (dropToEveryday && !(await dropToEverydayMode())) card = decide(false).card
    if (!card) return
    // Its note says that what was dictated is safe.
    showCard(refused.isSaved ? card : { ...card, creditsNote: null })
    // This card says it all: no other word about credits has to follow.
    due = null
    ctx.s.creditsNudge = null
  }

  function latch(change: Partial<CreditsNudgeLatches>): void {
    const user = ctx.userUid()
    settings.setCreditsNudgeLatches(user, { ...settings.getCreditsNudgeLatches(user), ...change })
  }

  function nudge(pending: CreditsNudge): void {
    const { usedPro } = ctx.s.creditsNudge ?? {}
    ctx.s.creditsNudge = null
    if (pending.kind === 'free-out') {
      latch({ freeCreditsOut: true })
      showCard(FREE_CREDITS_OUT_CARD)
      return
    }
    const { tier, credits: left } = pending
    latch({ tier })
    // The last Pro credits are gone, and Basic may have taken over already: that is what the card says.
    const spent = { isSaved: true, ...(usedPro && { mode: 'soniox' as const }) }
    if (tier === 0) return ctx.run('credits-nudge', showOutOfCreditsDialog(spent))
    const { walletSecondsPerCredit } = credits.getState()
    showCard(
      buildLowCreditsCard(tier, left, walletSecondsPerCredit, accountData.get().usage.effectiveSttMode),
    )
  }

  function evaluateNudge(): void {
    const user = ctx.userUid()
    const before = settings.getCreditsNudgeLatches(user)
    const { latches, pending } = decideCreditsNudge({
      balance: credits.getState(),
      effectiveMode: accountData.get().usage.effectiveSttMode,
      latches: before,
      armed: ctx.s.creditsNudge !== null,
    })
    if (latches.tier !== before.tier || latches.freeCreditsOut !== before.freeCreditsOut) latch(latches)
    const next = pending ?? (ctx.s.creditsNudge?.isDue ? currentTier() : null)
    due = next
    const tell = () => next && due === next && nudge(next)
    if (next) clock.setTimeout(() => ctx.presenter.inTurn(tell), CREDITS_NUDGE_DELAY_MS)
  }

  function currentTier(): CreditsNudge {
    const { walletCredits, overdrawnBy } = credits.getState()
    const left = signedCreditsFrom(walletCredits, overdrawnBy)
    return { kind: 'tier', tier: creditsTierFor(left) ?? LOW_CREDITS_THRESHOLD, credits: left }
  }

  function armCreditsNudge(usedMode: TranscriptionMode | null, isDue = false): void {
    const usesPro = usedMode !== null && !isBasic(usedMode)
    ctx.s.creditsNudge = {
      // Whoever speaks on, in Basic by then, has still to hear what became of Pro.
      usedPro: usesPro || (due !== null && ctx.s.creditsNudge?.usedPro === true),
      isDue: isDue || ctx.s.creditsNudge?.isDue === true,
    }
  }

  function canPayFor(wanted: TranscriptionMode): boolean {
    const { canUseEveryday, canUseCloud } = accountData.get().usage
    return isBasic(wanted) ? canUseEveryday || isFreeTimeRenewed() : canUseCloud
  }

  return {
    canPayFor,
    dropToEverydayMode,
    showOutOfCreditsDialog,
    /** A word about credits follows only when something was charged, or refused, since the last one. */
    armCreditsNudge,

    charge(charge: CreditCharge): void {
      try {
        armCreditsNudge(charge.mode)
        credits.applyDeduction(charge)
      } catch (error) {
        analytics.captureException(error, { source: 'widget.sidebar_usage_deduction' })
      }
    },

    /** The wallet's limit ended a take in the middle. */
    tellWhyItEnded(): void {
      armCreditsNudge('soniox', true)
      nudgeKey = null
      ctx.invalidate()
    },

    /** Shows why, when the account can't pay for the mode. */
    isOutOfCreditsForMode(wanted: TranscriptionMode): boolean {
      if (canPayFor(wanted)) return false
      ctx.run('out-of-credits', showOutOfCreditsDialog({ mode: wanted }))
      return true
    },

    /** Called at each render: decides anew when the balance has changed. */
    watch(): void {
      const { initialized, walletCredits, overdrawnBy, dailyRemaining } = credits.getState()
      const signed = signedCreditsFrom(walletCredits, overdrawnBy)
      const key = JSON.stringify([
        initialized,
        signed,
        dailyRemaining,
        accountData.get().usage.effectiveSttMode,
      ])
      if (key === nudgeKey) return
      nudgeKey = key
      evaluateNudge()
    },
    /** Fresh figures count as a change even when they are the same. */
    usageChanged(): void {
      nudgeKey = null
    },
    dispose(): void {
      due = null
      nudgeKey = null
    },
  }
}
