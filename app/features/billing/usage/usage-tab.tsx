import { AudioLines, Gift, type LucideIcon, RefreshCw, Zap } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Usage } from '../../../../shared/account/usage'
import {
  formatCreditsAsTalkTime,
  formatTalkTime,
  formatWordsAsTalkTime,
  PRO_CREDIT_MULTIPLIER as PRO,
} from '../../../../shared/credits/talk-time'
import type { WeeklyUsageBreakdown } from '../../../api/account/clients'
import { useCurrentWeekCreditSummary, useWeeklyUsageBreakdown } from '../../../api/account/hooks'
import { FailedNote } from '../../../components/loaded'
import { Card } from '../../../components/ui/card'
import { Skeleton } from '../../../components/ui/skeleton'
import { resolveWalletMeter } from '../wallet/meter'
import { WalletCard } from '../wallet/wallet-card'
import { UsageTypeBar } from './usage-type-bar'
import { resolveUsageTypes, resolveWeek, type WeekFigures } from './week'

interface UsageTabProps {
  usage: Usage | null | undefined
  isLoading: boolean
  onRetry(): void
  ownerName: string | undefined
  onTopUp(): void
  topUpDisabled: boolean
}

export function UsageTab({ usage, isLoading, onRetry, ...card }: UsageTabProps) {
  const summary = useCurrentWeekCreditSummary()
  const breakdown = useWeeklyUsageBreakdown()
  const wallet = resolveWalletMeter(usage)

  function retry(): void {
    onRetry()
    void summary.refetch()
  }

  return (
    <div className="space-y-4">
      <WalletCard {...card} wallet={wallet} />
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

const freeTalkTime = (credits: number): string => formatCreditsAsTalkTime(credits, 'everyday')

function renewal({ freeRemaining, renewalDays }: WeekFigures): ReactNode {
  if (freeRemaining === 0) return 'All used for this week'
  if (renewalDays === null) return 'Renews weekly'
  return (
    <span className="flex items-center gap-1.5">
      <RefreshCw className="size-3" aria-hidden />
      Renews in {renewalDays} {renewalDays === 1 ? 'day' : 'days'}
    </span>
  )
}

function WeekOverview({ week, walletSeconds }: { week: WeekFigures; walletSeconds: number }) {
  const { basicWords, proWords, freeLimit, freeRemaining } = week
  const basic = formatWordsAsTalkTime(basicWords)
  const pro = formatWordsAsTalkTime(proWords)
  const total = formatWordsAsTalkTime(basicWords + proWords)
  const isProFirst = proWords > basicWords
  return (
    <>
      <div className="grid grid-cols-3 gap-3">
        <Tile icon={AudioLines} look="bg-basic-soft text-ink" title="This week used" value={total}>
          talk time
        </Tile>
        <Tile
          icon={Gift}
          look="bg-accent-soft text-accent-strong"
          title="Free talk time remaining"
          value={
            <>
              {freeTalkTime(freeRemaining)}
              <span className="text-caption font-normal text-ink-soft">/{freeTalkTime(freeLimit)}</span>
            </>
          }
        >
          {renewal(week)}
        </Tile>
        <Tile
          icon={Zap}
          look={isProFirst ? 'bg-ink-strong text-pro' : 'bg-accent text-ink-strong'}
          title="Most used mode"
          value={isProFirst ? 'Pro' : 'Basic'}
        >
          {isProFirst ? pro : basic} talk time
        </Tile>
      </div>
      <div className="grid grid-cols-2 gap-3 max-[900px]:grid-cols-1">
        <Card>
          <h2 className="font-semibold text-ink-strong">Usage by mode</h2>
          <div className="mt-4 flex items-center gap-6">
            <ModeRing basicWords={basicWords} proWords={proWords} total={total} />
            <ul className="space-y-3">
              <ModeEntry color="#5DC6C3" name="Basic" text={`Used: ${basic} at 1×`} />
              <ModeEntry color="#F2D56D" name="Pro" text={`Used: ${pro} at ${PRO}×`} />
            </ul>
          </div>
        </Card>
        <Card>
          <h2 className="font-semibold text-ink-strong">Talk time breakdown</h2>
          <dl className="mt-4 space-y-2">
            <Line name="Basic (1× usage)" value={basic} />
            <Line name={`Pro (${PRO}× usage)`} value={pro} />
            <Line name="Total talk time used" value={total} isTotal />
            <div className="h-px bg-line" />
            <Line name="Free talk time remaining" value={freeTalkTime(freeRemaining)} />
            <Line name="Wallet talk time left" value={formatTalkTime(walletSeconds)} />
          </dl>
        </Card>
      </div>
    </>
  )
}

interface TileProps {
  icon: LucideIcon
  look: string
  title: string
  value: ReactNode
  children: ReactNode
}

const Tile = ({ icon: Icon, look, title, value, children }: TileProps) => (
  <Card className="p-4">
    <p className="flex items-center gap-2 text-caption font-medium text-ink-soft">
      <span className={`grid size-7 shrink-0 place-items-center rounded-small ${look}`}>
        <Icon className="size-3.5" aria-hidden />
      </span>
      {title}
    </p>
    <p className="mt-3 text-title font-semibold tracking-[-0.01em] text-ink-strong">{value}</p>
    <p className="text-caption text-ink-soft">{children}</p>
  </Card>
)

const ModeEntry = ({ color, name, text }: { color: string; name: string; text: string }) => (
  <li className="flex items-baseline gap-2.5">
    <span className="size-2.5 rounded-full" style={{ background: color }} />
    <span>
      <b className="block font-semibold text-ink-strong">{name}</b>
      <span className="text-caption text-ink-soft">{text}</span>
    </span>
  </li>
)

const Line = ({ name, value, isTotal = false }: { name: string; value: string; isTotal?: boolean }) => (
  <div className={`flex justify-between gap-4 ${isTotal ? 'font-semibold text-ink-strong' : ''}`}>
    <dt className={isTotal ? '' : 'text-ink-soft'}>{name}</dt>
    <dd className="tabular-nums">{value}</dd>
  </div>
)

const RADIUS = 42
const ROUND = 2 * Math.PI * RADIUS

function ModeRing({ basicWords, proWords, total }: { basicWords: number; proWords: number; total: string }) {
  const words = basicWords + proWords
  const basicArc = words === 0 ? 0 : (ROUND * basicWords) / words
  const circle = { cx: 50, cy: 50, r: RADIUS, fill: 'none', strokeWidth: 14 }
  return (
    <div className="relative grid size-36 shrink-0 place-items-center">
      <svg viewBox="0 0 100 100" className="absolute inset-0 -rotate-90" aria-hidden>
        <circle {...circle} stroke="#DCD8D1" />
        <circle {...circle} stroke="#5DC6C3" strokeDasharray={`${basicArc} ${ROUND}`} />
        {proWords > 0 && (
          <circle
            {...circle}
            stroke="#F2D56D"
            strokeDasharray={`${ROUND - basicArc} ${ROUND}`}
            strokeDashoffset={-basicArc}
          />
        )}
      </svg>
      <p className="relative max-w-20 text-center">
        <b className="block font-semibold text-ink-strong">{total}</b>
        <span className="text-caption text-ink-soft">Talk time</span>
      </p>
    </div>
  )
}

function UsageByType({ breakdown }: { breakdown: WeeklyUsageBreakdown }) {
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
