import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { useUsage, useUserProfile } from '../../api/account/hooks'
import { userKeys } from '../../api/account/keys'
import { useRazorpayConfig } from '../../api/billing/hooks'
import type { CreditPack } from '../../api/billing/payments'
import { useAuth } from '../../api/session/auth'
import { RetryButton } from '../../components/loaded'
import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'
import { TravellingPill } from '../../components/travelling-pill'
import { Banner } from '../../components/ui/banner'
import { subscribeSidebarUsage } from '../../dictation/credit-balance'
import {
  ACCOUNT_OPEN_TAB_KEY,
  ACCOUNT_TAB_CHANGED_EVENT,
  OPEN_ACCOUNT_PLAN_EVENT,
  takeRequest,
} from '../../navigation/navigation'
import type { SecondPayment } from './checkout/checkout'
import { SecondPaymentDialog } from './checkout/second-payment-dialog'
import { useCheckout } from './checkout/use-checkout'
import { IS_PAYMENT_ENABLED, resolveFeaturedPack } from './packs/packs'
import { PlanTab, type TopUp } from './plan/plan-tab'
import { BillingHistoryTab } from './records/billing-history-tab'
import { UsageTab } from './usage/usage-tab'

const tabs = [
  ['plan', 'Plan and billing'],
  ['usage', 'Usage'],
  ['billing-history', 'Billing history'],
] as const
type AccountTab = (typeof tabs)[number][0]

/** What changes with every take that costs talk time. */
const SPENT_KEYS = [userKeys.usage(), userKeys.currentWeekCreditSummary(), userKeys.weeklyUsageBreakdown()]

export function MyAccountPage() {
  const { isAuthenticated } = useAuth()
  if (isAuthenticated) return <MyAccount />
  return (
    <TabPage>
      <PageTitle>My Account</PageTitle>
      <p className="mt-4">Sign in to view and edit your profile.</p>
      <p className="text-ink-soft">Sign in to see your name and email.</p>
    </TabPage>
  )
}

function MyAccount() {
  const [tab, setTab] = useAccountTab()
  const { data: profile } = useUserProfile()
  const showsMoney = tab !== 'billing-history'
  const usage = useCurrentUsage(showsMoney)
  const packs = useRazorpayConfig(IS_PAYMENT_ENABLED && showsMoney)
  // True also while they are asked for again.
  const arePacksMissing = !packs.data && packs.errorUpdateCount > 0
  const { topUp, problem, question } = useTopUp(packs.data?.packs)
  const retry = () => void usage.refetch()
  const ownerName = profile?.firstName

  return (
    <TabPage contentClassName="flex scroll-pt-14 flex-col">
      <PageTitle>My Account</PageTitle>
      {/* The tabs are a little wider than what scrolls below them, whose borders would stand out. */}
      <div className="sticky -top-8 z-20 -mx-1 mt-4 mb-6 bg-card px-1">
        <TabBar active={tab} onSelect={setTab} />
        {problem && (
          <Banner look="error" className="mt-3">
            {problem}
          </Banner>
        )}
        {arePacksMissing && showsMoney && (
          <Banner
            look="warning"
            className="mt-3"
            action={
              <RetryButton size="small" onRetry={() => void packs.refetch()} isRetrying={packs.isFetching} />
            }
          >
            The talk time for sale couldn't be loaded, so you can't top up right now.
          </Banner>
        )}
      </div>
      {tab === 'plan' && (
        <PlanTab
          usage={usage.data}
          isFetching={usage.isFetching}
          onRetry={retry}
          ownerName={ownerName}
          packs={packs.data?.packs}
          arePacksLoading={packs.isLoading && !arePacksMissing}
          topUp={topUp}
        />
      )}
      {tab === 'usage' && (
        <UsageTab
          usage={usage.data}
          isLoading={usage.isLoading}
          onRetry={retry}
          ownerName={ownerName}
          onTopUp={topUp.buyFeatured}
          topUpDisabled={topUp.isDisabled}
        />
      )}
      {tab === 'billing-history' && <BillingHistoryTab />}
      {question}
    </TabPage>
  )
}

/** The account's figures as they stand now: the balance stands at the top of the window, too, and changes there. */
function useCurrentUsage(enabled: boolean) {
  const cache = useQueryClient()
  useEffect(
    () =>
      subscribeSidebarUsage(() => {
        // A closed window reads what is out of date when it is opened.
        const refetchType = document.hidden ? 'none' : 'active'
        for (const queryKey of SPENT_KEYS) void cache.invalidateQueries({ queryKey, refetchType })
      }),
    [cache],
  )
  return useUsage({ enabled, refetchOnMount: 'always' })
}

function useTopUp(packs: readonly CreditPack[] | undefined) {
  const { isOpening, problem, handleTopUpCredits } = useCheckout()
  const [asked, setAsked] = useState<SecondPayment | null>(null)
  const featuredPack = resolveFeaturedPack(packs)
  const buy = async (pack: CreditPack, agreed?: SecondPayment) =>
    setAsked(await handleTopUpCredits(pack, agreed))
  const topUp: TopUp = {
    featuredPack,
    isOpening,
    buy: (pack) => void buy(pack),
    buyFeatured: () => featuredPack && void buy(featuredPack),
    isDisabled: isOpening || !featuredPack,
  }
  const question = (
    <SecondPaymentDialog
      question={asked}
      onClose={() => setAsked(null)}
      onAgree={(agreed) => void buy(agreed.pack, agreed)}
    />
  )
  return { topUp, problem, question }
}

/** The tab that is shown. Others may ask for the plan, and the sidebar wants to know what is open. */
function useAccountTab() {
  const [tab, setTab] = useState<AccountTab>('plan')
  useEffect(() => {
    // The page opens on the plan anyway, so the request has nothing more to say.
    takeRequest(ACCOUNT_OPEN_TAB_KEY)
    const openPlan = () => setTab('plan')
    window.addEventListener(OPEN_ACCOUNT_PLAN_EVENT, openPlan)
    return () => window.removeEventListener(OPEN_ACCOUNT_PLAN_EVENT, openPlan)
  }, [])
  useEffect(() => {
    window.dispatchEvent(new CustomEvent(ACCOUNT_TAB_CHANGED_EVENT, { detail: tab }))
  }, [tab])
  return [tab, setTab] as const
}

function TabBar({ active, onSelect }: { active: AccountTab; onSelect(tab: AccountTab): void }) {
  const { capture } = useAnalytics()
  return (
    <nav data-own-text="" aria-label="Account sections" className="flex gap-6 border-b border-line">
      {tabs.map(([tab, label]) => (
        <button
          key={tab}
          type="button"
          aria-current={tab === active ? 'page' : undefined}
          onClick={() => {
            onSelect(tab)
            capture('screen_viewed', {
              screen: 'account',
              screen_type: 'tab',
              tab,
              surface: 'main_window',
            })
          }}
          className={`relative -mx-1.5 h-10 rounded-small px-1.5 font-medium transition-colors focus-visible:-outline-offset-2 ${tab === active ? 'text-ink-strong' : 'text-ink-soft hover:text-ink'}`}
        >
          {tab === active && (
            <TravellingPill
              layoutId="account-sections"
              bar={false}
              className="inset-x-1.5 top-auto -bottom-px h-0.5 rounded-pill bg-accent-strong"
            />
          )}
          {label}
        </button>
      ))}
    </nav>
  )
}
