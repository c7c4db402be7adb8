/*
 * Draws the cards for Basic and Pro, on which the user compares the modes, picks one and sees what
 * is left to use. ModeCards turns the account's usage and the wallet into texts and passes them to
 * ModeCard, which knows nothing of credits. The choice comes in through props and goes out through
 * callbacks, and no state is kept here. A click on a card lands on an invisible button behind its
 * content, while the top-up button on the Pro card takes its own clicks.
 */
import { Check, Gift } from 'lucide-react'
import type { ReactNode } from 'react'
import { getEverydayModeAccess, resolveDailyRemaining } from '../../../../shared/account/access'
import type { Usage } from '../../../../shared/account/usage'
import {
  creditsToTalkTimeSeconds,
  formatBalance,
  formatCreditsAsTalkTime,
  formatTalkTime,
  PRO_CREDIT_MULTIPLIER as PRO,
} from '../../../../shared/credits/talk-time'
import { THIS_COMPUTER } from '../../../components/this-computer'
import { TopUpButton } from '../packs/top-up-button'
import type { WalletMeter } from '../wallet/meter'
import type { ModeChoice } from './mode-switch'

/**
 * Builds on the props of the switch, so that a parent can pass one and the same choice to both and
 * they can't show different modes.
 */
interface ModeCardsProps extends ModeChoice {
  usage: Usage
  wallet: WalletMeter
  onTopUp(): void
  topUpDisabled: boolean
}

/**
 * Both cards read isBasic, one of them negated, so exactly one is selected. When the usage has no
 * billing data, the weekly limit counts as 0 credits and the card is still drawn.
 */
export function ModeCards(props: ModeCardsProps) {
  const { usage, wallet, onTopUp, topUpDisabled, isBasic, isProUnavailable, onBasic, onPro } = props
  // A balance of exactly zero is not overdrawn. It keeps the normal colour and the line about the
  // rate of usage.
  const isOverdrawn = wallet.signedBalance < 0
  // Reckons credits as Pro time even while Basic is selected, because the card it is used on
  // speaks of Pro. It serves both the balance that is left and the amount overdrawn.
  const inPro = (credits: number) =>
    formatTalkTime(creditsToTalkTimeSeconds(credits, wallet.secondsPerCredit, 'pro'))
  return (
    <div data-tour-target="account-mode-cards" className="grid grid-cols-2 gap-3 max-[900px]:grid-cols-1">
      <ModeCard
        name="Basic"
        badge="Free Forever"
        pill="Free"
        isSelected={isBasic}
        ring="ring-accent"
        onSelect={onBasic}
        lead="Free weekly talk time"
        note={`~${formatCreditsAsTalkTime(usage.billing?.daily.limit ?? 0, 'everyday')} free, renewed every week`}
        warning={!getEverydayModeAccess(usage).canUseEveryday && 'Weekly free talk time used'}
        features={[
          'Free talk time every week',
          'Polished English dictation',
          `Transcribed on your ${THIS_COMPUTER}`,
        ]}
      >
        <Gift className="size-5 shrink-0 text-accent-strong" strokeWidth={1.75} aria-hidden />
        <p className="min-w-0 flex-1">
          <b className="block font-semibold text-ink-strong">
            ~{formatBalance(resolveDailyRemaining(usage), 'everyday')} of free talk time left
          </b>
          <span className="text-caption text-ink-soft">Automatically renewed every week.</span>
        </p>
      </ModeCard>
      <ModeCard
        name="Pro"
        badge="Pay As You Go"
        isSelected={!isBasic}
        isUnavailable={isProUnavailable}
        ring="ring-ink-strong"
        onSelect={onPro}
        lead="Uses your talk time"
        note="Best for important work"
        features={['Dictation in 70+ languages', 'Higher accuracy and punctuation', 'Polished output']}
      >
        <p className="min-w-0 flex-1">
          <b className={`block font-semibold ${isOverdrawn ? 'text-danger' : 'text-ink-strong'}`}>
            {inPro(wallet.signedBalance)} left
          </b>
          <span className={`text-caption ${isOverdrawn ? 'text-danger' : 'text-ink-soft'}`}>
            {isOverdrawn ? `Wallet overdrawn by ${inPro(wallet.overdrawnBy)}` : `Charged at ${PRO}× usage`}
          </span>
        </p>
        <span className="pointer-events-auto">
          <TopUpButton
            size="small"
            disabled={topUpDisabled}
            onClick={() => {
              // The purchase is started first, and the change of mode doesn't wait for its
              // outcome. While Pro is unavailable, the mode stays as it is.
              onTopUp()
              // Whoever buys talk time on the card of Pro wants to use it, so Pro is selected, too.
              if (!isProUnavailable) onPro()
            }}
          >
            Top up
          </TopUpButton>
        </span>
      </ModeCard>
    </div>
  )
}

interface ModeCardProps {
  /**
   * Stands in the heading and also in the label of the card's button, as in "Pro mode", since that
   * button has no text of its own.
   */
  name: 'Basic' | 'Pro'
  badge: string
  pill?: string
  isSelected: boolean
  /**
   * Disables the card's own button and fades its content except for the last part, the box at the
   * foot. A top-up button in that box therefore stays clear and can still be pressed.
   */
  isUnavailable?: boolean
  /** The outline of the card while its mode is selected. */
  ring: string
  onSelect(): void
  lead: string
  note: string
  /**
   * False is allowed so that a caller can put a condition before the text with &&. Both false and
   * undefined leave the warning out.
   */
  warning?: string | false
  /**
   * The texts are also the React keys, so they must differ within one card.
   */
  features: string[]
  /** What stands in the box at the card's foot. */
  children: ReactNode
}

/** The whole card selects its mode, except for the buttons on it. */
function ModeCard(props: ModeCardProps) {
  const { name, badge, pill, isSelected, isUnavailable, ring, onSelect, lead, note, warning, features } =
    props
  // The selecting button doesn't wrap the content, because the box at the foot may hold a button
  // and HTML forbids one button inside another. It is stretched over the card instead, and the
  // content drawn above it lets pointer events through. Anything in the children that should take
  // clicks has to turn them on again with pointer-events-auto, or the click selects the mode.
  return (
    <div
      className={`relative rounded-card bg-card transition-shadow ${isSelected ? `ring-2 ${ring}` : 'ring-1 ring-line-strong hover:ring-ink-faint'}`}
    >
      <button
        type="button"
        aria-label={`${name} mode`}
        aria-pressed={isSelected}
        disabled={isUnavailable}
        onClick={onSelect}
        className="absolute inset-0 rounded-card"
      />
      <div
        className={`pointer-events-none relative flex h-full flex-col p-5 ${isUnavailable ? '*:not-last:opacity-50' : ''}`}
      >
        <p className="text-caption font-medium text-ink-soft">{badge}</p>
        <h3 className="mt-1 flex items-center gap-2 text-title font-semibold text-ink-strong">
          {name}
          {pill && (
            <span className="rounded-pill bg-accent-soft px-2 py-0.5 text-caption font-medium text-accent-strong">
              {pill}
            </span>
          )}
        </h3>
        <p className="mt-2 font-medium text-ink">{lead}</p>
        <p className="text-caption text-ink-soft">{note}</p>
        {warning && (
          <p className="mt-2 w-fit rounded-pill bg-danger-soft px-2.5 py-1 text-caption font-medium text-ink">
            {warning}
          </p>
        )}
        <ul className="mt-4 mb-5 space-y-1.5">
          {features.map((feature) => (
            <li key={feature} className="flex items-center gap-2">
              <Check className="size-4 shrink-0 text-accent-strong" aria-hidden />
              {feature}
            </li>
          ))}
        </ul>
        <div className="mt-auto flex items-center gap-3 rounded-control bg-paper px-3.5 py-3">
          {props.children}
        </div>
      </div>
    </div>
  )
}
