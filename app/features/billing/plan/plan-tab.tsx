/*
 * Puts the billing page together and decides whether to show a skeleton, a note of failure or the
 * plan itself. PlanTab deals only with loading; once there is a usage, Plan derives the wallet and
 * the choice of mode from it and passes the same objects to the parts of the page, so that their
 * figures and buttons agree. Purchases go through the topUp prop, and changes of mode go through
 * the transcription hook. After a change, the new mode comes back from that hook and the wallet is
 * reckoned again.
 */
import { Lightbulb } from 'lucide-react'
import { useState } from 'react'
import { resolvePaidCreditsBalance, resolveSpilloverCredits } from '../../../../shared/account/access'
import type { Usage } from '../../../../shared/account/usage'
import { billingMode } from '../../../../shared/credits/balance'
import { useCreditBannerFlag } from '../../../api/account/hooks'
import type { CreditPack } from '../../../api/billing/payments'
import { FailedNote } from '../../../components/loaded'
import { Skeleton } from '../../../components/ui/skeleton'
import { useLocalTranscription } from '../../../dictation/mode-switch'
import { isEverydayTranscriptionMode } from '../../../dictation/transcription-mode'
import { CreditPacksGrid } from '../packs/credit-packs-grid'
import { TopUpButton } from '../packs/top-up-button'
import { TrialCreditsBanner } from '../trial/trial-banner'
import { resolveWalletMeter } from '../wallet/meter'
import { WalletCard } from '../wallet/wallet-card'
import { Questions } from './faq'
import { HowUsageWorks } from './how-usage-works'
import { ModeCards } from './mode-cards'
import { ModeSwitch } from './mode-switch'

/**
 * Stands in for the grace period while the banner's flag is absent or turned off.
 */
const DEFAULT_TRIAL_EXPIRED_BANNER_DAYS = 1

export interface TopUp {
  /**
   * With null, the grid of packs is told of no plan to feature.
   */
  featuredPack: CreditPack | null
  /** Whether a checkout is opening. */
  isOpening: boolean
  buy(pack: CreditPack): void
  /**
   * For buttons that name no pack, such as the one on the Pro card. The grid calls buy with the
   * pack that was chosen.
   */
  buyFeatured(): void
  /** Whether the buttons that buy the featured pack are disabled. */
  isDisabled: boolean
}

interface PlanProps {
  usage: Usage
  ownerName: string | undefined
  /** The packs of talk time that are for sale. */
  packs: readonly CreditPack[] | undefined
  arePacksLoading: boolean
  topUp: TopUp
}

/**
 * The usage may still be missing here. PlanTab checks it before it renders Plan, which can then
 * rely on having one.
 */
interface PlanTabProps extends Omit<PlanProps, 'usage'> {
  usage: Usage | null | undefined
  isFetching: boolean
  onRetry(): void
}

export function PlanTab({ usage, isFetching, onRetry, ...plan }: PlanTabProps) {
  // The figures that were shown stay while they are read again. The first reading is waited for, so that none of them
  // jumps.
  const [isPainted, setPainted] = useState(false)
  // A usage that is there while a fetch is running may be an older one, so it doesn't count as
  // settled yet.
  const isSettled = Boolean(usage) && !isFetching
  // React allows a component to set its own state while rendering and then renders it again at
  // once, so no frame with the skeleton comes between. The check of isPainted prevents an endless
  // loop. Nothing sets it back to false, so it holds for as long as the tab is mounted.
  if (isSettled && !isPainted) setPainted(true)

  // On the first visit the skeleton stays even if an older usage is at hand, until the fetch ends.
  // On later fetches isPainted is true and the page keeps its figures.
  if (!isPainted && isFetching) return <PlanSkeleton />
  // Reached when a fetch has ended without a usage. If none has ever settled, a retry brings back
  // the skeleton, because isPainted is still false.
  if (!usage) {
    return (
      <FailedNote onRetry={onRetry} isRetrying={isFetching}>
        Your plan and your talk time are unknown right now. Check your connection and try again.
      </FailedNote>
    )
  }
  return <Plan {...plan} usage={usage} />
}

function Plan({ usage, ownerName, packs, arePacksLoading, topUp }: PlanProps) {
  const { mode, cloudModeDisabled, switchMode } = useLocalTranscription()
  const { data: flag } = useCreditBannerFlag()
  const isBasic = isEverydayTranscriptionMode(mode)
  // Depends on the mode as well as on the usage, so a change of mode can alter the wallet's
  // figures without a new fetch.
  const wallet = resolveWalletMeter(usage, billingMode(mode))
  // Pro is closed only if cloud mode is disabled and no spillover credits are left. With cloud
  // mode disabled and 50 such credits, it can still be chosen. The switch, the cards and the trial
  // banner all take their way into Pro from this object.
  const choice = {
    isBasic,
    isProUnavailable: cloudModeDisabled && resolveSpilloverCredits(usage) <= 0,
    onBasic: () => void switchMode('macos-speech'),
    onPro: () => void switchMode('soniox'),
  }
  // Spread into the banner, the wallet card and the mode cards, so that their buttons buy the same
  // pack and are disabled together. The grid goes by isOpening instead, as it sells each pack by
  // itself.
  const single = { onTopUp: topUp.buyFeatured, topUpDisabled: topUp.isDisabled }

  // An account without billing data is treated as one without a trial: nothing granted, nothing
  // left, no expiry. Packs that are undefined become an empty list, and the separate loading flag
  // lets the grid tell "not here yet" from "none for sale".
  return (
    <div className="space-y-8">
      <div className="space-y-3">
        <TrialCreditsBanner
          totalGranted={usage.billing?.trial.totalGranted ?? 0}
          balance={usage.billing?.trial.balance ?? 0}
          expiresAt={usage.billing?.trial.expiresAt ?? null}
          // Whoever has bought talk time doesn't have to hear that there is none left of the trial.
          bannerFlagEnabled={flag?.enabled === true && resolvePaidCreditsBalance(usage) <= 0}
          graceDaysAfterExpiry={flag?.enabled ? flag.graceDaysAfterExpiry : DEFAULT_TRIAL_EXPIRED_BANNER_DAYS}
          isProActive={!isBasic}
          secondsPerCredit={wallet.secondsPerCredit}
          onTryPro={choice.onPro}
          {...single}
          renderTopUpButton={({ label, ...button }) => (
            <TopUpButton size="small" {...button}>
              {label}
            </TopUpButton>
          )}
        />
        <WalletCard ownerName={ownerName} wallet={wallet} {...single} />
      </div>
      <HowUsageWorks />
      <section aria-label="Mode" className="space-y-4">
        <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-3">
          <p className="text-ink-soft [&_b]:font-semibold [&_b]:text-ink-strong">
            Use <b>Basic mode</b> for quick notes for free.
            <br />
            Switch to <b>Pro mode</b> when you need the best accuracy.
          </p>
          <ModeSwitch {...choice} />
        </div>
        <ModeCards {...choice} {...single} usage={usage} wallet={wallet} />
      </section>
      <CreditPacksGrid
        packs={packs ?? []}
        featuredPlanCode={topUp.featuredPack?.planCode ?? null}
        loading={arePacksLoading}
        onSelect={topUp.buy}
        disabled={topUp.isOpening}
        rates={usage.rates}
      />
      <aside className="flex items-start gap-3 rounded-card bg-pro-soft px-4 py-3.5">
        <Lightbulb className="mt-0.5 size-5 shrink-0 text-ink" strokeWidth={1.75} aria-hidden />
        <p>
          <b className="block font-semibold text-ink-strong">When to use which mode?</b>
          Use Basic mode for quick notes, reminders, and simple dictation. Switch to Pro mode for important
          work, multilingual input, and when you want the best accuracy and polished output.
        </p>
      </aside>
      <Questions />
    </div>
  )
}

/** The outline of the page while its figures load. When they come at once, it is not seen at all. */
const PlanSkeleton = () => (
  <div role="status" aria-label="Loading" className="animate-appear space-y-8 [animation-delay:150ms]">
    <Skeleton className="h-52 w-full rounded-panel" />
    <Skeleton className="h-24 w-full rounded-card" />
    <div className="grid grid-cols-2 gap-3">
      <Skeleton className="h-72 rounded-card" />
      <Skeleton className="h-72 rounded-card" />
    </div>
  </div>
)
