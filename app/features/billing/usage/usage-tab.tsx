/*
 * Puts together the usage tab from three sources: the usage passed in by the parent, and the
 * week's summary and breakdown by type, which it fetches itself. Each part of the tab waits for
 * its own data, so a slow or failed breakdown doesn't hold back the week's figures. The wallet
 * meter is worked out once and serves both the card and the week overview, which keeps their talk
 * time the same.
 */
import type { Usage } from '../../../../shared/account/usage'
import { billingMode } from '../../../../shared/credits/balance'
import type { WeeklyUsageBreakdown } from '../../../api/account/clients'
import { useCurrentWeekCreditSummary, useWeeklyUsageBreakdown } from '../../../api/account/hooks'
import { FailedNote } from '../../../components/loaded'
import { Card } from '../../../components/ui/card'
import { Skeleton } from '../../../components/ui/skeleton'
import { useTranscriptionModeState } from '../../../dictation/transcription-mode'
import { resolveWalletMeter } from '../wallet/meter'
import { WalletCard } from '../wallet/wallet-card'
import { UsageTypeBar } from './usage-type-bar'
import { resolveUsageTypes, resolveWeek } from './week'
import { WeekOverview } from './week-overview'

interface UsageTabProps {
  usage: Usage | null | undefined
  isLoading: boolean
  onRetry(): void
  ownerName: string | undefined
  onTopUp(): void
  topUpDisabled: boolean
}

/**
 * The props not named here are gathered in `card` and go to `WalletCard` untouched.
 */
export function UsageTab({ usage, isLoading, onRetry, ...card }: UsageTabProps) {
  // Both queries ask again each time the tab is opened, even when cached figures are still fresh,
  // because dictation in between changes them.
  const summary = useCurrentWeekCreditSummary({ refetchOnMount: 'always' })
  const breakdown = useWeeklyUsageBreakdown({ refetchOnMount: 'always' })
  const { mode } = useTranscriptionModeState()
  // Depends on the current mode, so switching modes changes the wallet's figures here.
  const wallet = resolveWalletMeter(usage, billingMode(mode))

  // The week overview needs both the parent's usage and the summary, and either may be the one
  // that is missing, so both are asked for again. The breakdown has no note of its own: without
  // data its section stays away.
  function retry(): void {
    onRetry()
    void summary.refetch()
  }

  return (
    <div className="space-y-4">
      {(usage || isLoading) && <WalletCard {...card} wallet={wallet} />}
      {isLoading || summary.isLoading ? (
        <div role="status" aria-label="Loading" className="space-y-4">
          <Skeleton className="h-28 w-full rounded-card" />
          <Skeleton className="h-56 w-full rounded-card" />
        </div>
      ) : usage && summary.data ? (
        <WeekOverview
          week={resolveWeek(usage, summary.data, Date.now())}
          walletSeconds={wallet.talkTimeSeconds}
        />
      ) : (
        <FailedNote onRetry={retry} isRetrying={summary.isFetching}>
          Your usage of this week couldn't be loaded. Check your connection and try again.
        </FailedNote>
      )}
      {breakdown.isLoading ? (
        <Skeleton className="h-36 w-full rounded-card" />
      ) : (
        breakdown.data && <UsageByType breakdown={breakdown.data} />
      )}
    </div>
  )
}

function UsageByType({ breakdown }: { breakdown: WeeklyUsageBreakdown }) {
  // Kinds with no use are already left out, so an empty list means nothing was used this week.
  const rows = resolveUsageTypes(breakdown)
  return (
    <section aria-label="Usage by type">
      <div className="mt-6 mb-3 flex items-baseline justify-between gap-4">
        <h2 className="text-lead font-semibold text-ink-strong">Usage by type</h2>
        <p className="text-caption text-ink-soft">
          {breakdown.totalWordsUsed.toLocaleString()} words this week
        </p>
      </div>
      <Card>
        {rows.length === 0 ? (
          <p className="text-ink-soft">No usage yet this week.</p>
        ) : (
          <UsageTypeBar rows={rows} />
        )}
      </Card>
    </section>
  )
}
