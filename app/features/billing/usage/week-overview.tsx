/*
 * Lays out the figures of the week: three tiles on top, then a card with the ring by mode and a
 * card with the breakdown as a list. `WeekOverview` turns the word counts into texts once and
 * hands the same texts to tiles, ring and list, so the figures agree wherever they appear. Free
 * talk time and the wallet come in other units, credits and seconds, and have formatters of their
 * own.
 */
import { AudioLines, Gift, type LucideIcon, RefreshCw, Zap } from 'lucide-react'
import type { ReactNode } from 'react'
import {
  formatBalance,
  formatTalkTime,
  formatWordsAsTalkTime,
  PRO_CREDIT_MULTIPLIER as PRO,
} from '../../../../shared/credits/talk-time'
import { colors } from '../../../../shared/design/tokens'
import { Card } from '../../../components/ui/card'
import { ModeRing } from './mode-ring'
import type { WeekFigures } from './week'

/**
 * Free credits are told at the everyday rate, not the Pro one, for both the remainder and the
 * limit.
 */
const freeTalkTime = (credits: number): string => formatBalance(credits, 'everyday')

function renewal({ freeRemaining, renewalDays }: WeekFigures): ReactNode {
  // Asked before the days, so once the free time is gone the tile says so and leaves out when it
  // renews.
  if (freeRemaining === 0) return 'All used for this week'
  if (renewalDays === null) return 'Renews weekly'
  // `resolveWeek` rounds the days up and never goes below 0: with 30 hours to go this reads "2
  // days".
  return (
    <span className="flex items-center gap-1.5">
      <RefreshCw className="size-3" aria-hidden />
      Renews in {renewalDays} {renewalDays === 1 ? 'day' : 'days'}
    </span>
  )
}

export function WeekOverview({ week, walletSeconds }: { week: WeekFigures; walletSeconds: number }) {
  // `resolveWeek` takes `basicWords` from the words funded by the free quota and `proWords` from
  // those funded by the wallet. The split therefore follows what paid for the words.
  const { basicWords, proWords, freeLimit, freeRemaining } = week
  const basic = formatWordsAsTalkTime(basicWords)
  const pro = formatWordsAsTalkTime(proWords)
  // Worked out from the sum of the words, as the two formatted texts can't be added. `PRO` appears
  // in the labels alone; no word count is multiplied here.
  const total = formatWordsAsTalkTime(basicWords + proWords)
  // A tie goes to Basic, and so does a week without any words, which shows Basic with no use.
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
              <ModeEntry color={colors.accent} name="Basic" text={`Used: ${basic} at 1×`} />
              <ModeEntry color={colors.pro} name="Pro" text={`Used: ${pro} at ${PRO}×`} />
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

/**
 * `value` and `children` take nodes because one tile sets its limit in smaller type and puts an
 * icon beside the renewal.
 */
interface TileProps {
  icon: LucideIcon
  look: string
  title: string
  value: ReactNode
  children: ReactNode
}

/**
 * The children land inside a paragraph, so they have to be text or inline elements such as the
 * `span` from `renewal`.
 */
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

/**
 * One entry of the ring's legend. The colour has to be the one `ModeRing` gives that mode, as
 * nothing else links the two.
 */
const ModeEntry = ({ color, name, text }: { color: string; name: string; text: string }) => (
  <li className="flex items-baseline gap-2.5">
    <span className="size-2.5 rounded-full" style={{ background: color }} />
    <span>
      <b className="block font-semibold text-ink-strong">{name}</b>
      <span className="text-caption text-ink-soft">{text}</span>
    </span>
  </li>
)

/**
 * Renders a `dt` and `dd` pair, so it belongs inside a `dl`. `isTotal` makes the whole line bold
 * and drops the softer colour of the name.
 */
const Line = ({ name, value, isTotal = false }: { name: string; value: string; isTotal?: boolean }) => (
  <div className={`flex justify-between gap-4 ${isTotal ? 'font-semibold text-ink-strong' : ''}`}>
    <dt className={isTotal ? '' : 'text-ink-soft'}>{name}</dt>
    <dd className="tabular-nums">{value}</dd>
  </div>
)
