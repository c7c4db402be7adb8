import { Zap } from 'lucide-react'
import type { UsageRates } from '../../../../shared/account/usage'
import { formatCreditsAsTalkTime, PRO_CREDIT_MULTIPLIER } from '../../../../shared/credits/talk-time'
import type { CreditPack } from '../../../api/billing/payments'
import { formatInr, IS_PAYMENT_ENABLED } from './packs'
import { TopUpButton } from './top-up-button'

const PACKS_SHOWN = 3
const TALK_TIME_GUIDE_TIERS = [5000, 10_000]

interface CreditPacksGridProps {
  packs: readonly CreditPack[]
  featuredPlanCode: string | null
  loading: boolean
  onSelect(pack: CreditPack): void
  /** Whether the buttons rest, because a checkout is opening. */
  disabled: boolean
  rates: UsageRates | null
}

export function CreditPacksGrid(props: CreditPacksGridProps) {
  const { packs, featuredPlanCode, loading, onSelect, disabled, rates } = props
  if (!IS_PAYMENT_ENABLED || (!loading && packs.length === 0)) return null
  return (
    <section aria-label="Top up talk time">
      <h2 className="text-lead font-semibold text-ink-strong">Top up talk time</h2>
      <p className="mt-0.5 text-ink-soft">
        <b className="font-semibold text-ink">Talk time never expires.</b> Pick the pack that works for you,
        and use it anytime.
      </p>
      <ul className="mt-4 grid grid-cols-3 gap-3">
        {loading
          ? [0, 1, 2].map((place) => (
              <li
                key={place}
                className="h-46 animate-pulse rounded-card bg-line/60"
                style={{ animationDelay: `${place * 120}ms` }}
              />
            ))
          : packs
              .slice(0, PACKS_SHOWN)
              .map((pack) => (
                <PackCard
                  key={pack.planCode}
                  pack={pack}
                  isFeatured={pack.planCode === featuredPlanCode}
                  rates={rates}
                  disabled={disabled}
                  onSelect={() => onSelect(pack)}
                />
              ))}
      </ul>
      <TalkTimeGuide rates={rates} />
    </section>
  )
}

interface PackCardProps {
  pack: CreditPack
  isFeatured: boolean
  rates: UsageRates | null
  disabled: boolean
  onSelect(): void
}

function PackCard({ pack, isFeatured, rates, disabled, onSelect }: PackCardProps) {
  const talkTime = (mode: 'pro' | 'everyday') => formatCreditsAsTalkTime(pack.credits, mode, rates)
  return (
    <li
      className={`flex min-w-0 flex-col overflow-hidden rounded-card bg-card ${
        isFeatured ? 'ring-2 ring-ink-strong' : 'ring-1 ring-line-strong'
      }`}
    >
      <p
        className={`truncate px-4 py-1.5 text-center text-caption font-medium ${
          isFeatured ? 'bg-ink-strong text-accent' : 'bg-paper text-ink-soft'
        }`}
        title={pack.label}
      >
        {isFeatured ? 'Most popular' : pack.label}
      </p>
      <div className="flex flex-1 flex-col items-center px-4 pt-5 pb-4 text-center">
        <p className="text-title font-semibold tracking-[-0.01em] text-ink-strong">
          ~{talkTime('pro')}{' '}
          <span className="text-caption font-medium whitespace-nowrap text-ink-soft">in Pro</span>
        </p>
        <p className="mt-1 mb-5 text-caption text-ink-soft">~{talkTime('everyday')} in Basic</p>
        <TopUpButton
          look={isFeatured ? 'primary' : 'secondary'}
          className={`mt-auto w-full ${isFeatured ? 'text-accent' : ''}`}
          disabled={disabled}
          onClick={onSelect}
        >
          Top up {formatInr(pack.basePriceInr)}
        </TopUpButton>
      </div>
    </li>
  )
}

function TalkTimeGuide({ rates }: { rates: UsageRates | null }) {
  return (
    <div className="mt-3 flex flex-wrap items-center gap-4 rounded-card bg-paper px-4 py-3">
      <span className="grid size-9 shrink-0 place-items-center rounded-control bg-accent-soft text-accent-strong">
        <Zap className="size-4 fill-current" aria-hidden />
      </span>
      <p className="min-w-44 flex-1">
        <span className="block font-medium text-ink-strong">Talk time guide</span>
        <span className="text-caption text-ink-soft">Estimated talk time by mode</span>
      </p>
      <table className="ml-auto text-right text-caption">
        <thead>
          <tr className="text-ink-soft">
            <td />
            <th className="pl-8 font-medium">Basic Mode (1×)</th>
            <th className="pl-8 font-medium">Pro Mode ({PRO_CREDIT_MULTIPLIER}×)</th>
          </tr>
        </thead>
        <tbody className="font-medium text-ink-strong tabular-nums">
          {TALK_TIME_GUIDE_TIERS.map((credits) => (
            <tr key={credits}>
              <th className="pt-1 font-medium text-ink-soft">{credits.toLocaleString()} credits</th>
              <td className="pt-1">~{formatCreditsAsTalkTime(credits, 'everyday', rates)}</td>
              <td className="pt-1">~{formatCreditsAsTalkTime(credits, 'pro', rates)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}
