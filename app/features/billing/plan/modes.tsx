/*
 * Holds two controls for the dictation mode, a compact switch and a pair of cards, along with the
 * type of the choice they share. Both get the mode in force and the callbacks through props and
 * keep no state, so they agree as long as the parent passes them the same choice. The cards also
 * read the usage and the wallet, to say how much free and how much paid time is left. Pressing a
 * card selects its mode, except on the top-up button, which starts a purchase and then selects Pro
 * if it can.
 */
import { Check, Gift, Zap } from 'lucide-react'
import type { ReactNode } from 'react'
import { getEverydayModeAccess, resolveDailyRemaining } from '../../../../shared/account/access'
import type { Usage } from '../../../../shared/account/usage'
import {
  creditsToTalkTimeSeconds,
  formatCreditsAsTalkTime,
  formatTalkTime,
  PRO_CREDIT_MULTIPLIER as PRO,
} from '../../../../shared/credits/talk-time'
import { Tooltip } from '../../../components/ui/tooltip'
import { TopUpButton } from '../packs/top-up-button'
import type { WalletMeter } from '../wallet/meter'

export interface ModeChoice {
  isBasic: boolean
  /** Pro can't be paid for. */
  isProUnavailable: boolean
  /**
   * Neither control disables the button of a selected Basic, so the handler has to put up with
   * being called when Basic is already on.
   */
  onBasic(): void
  onPro(): void
}

/**
 * Shared by both halves, so that neither tooltip comes sooner than the other.
 */
const SWITCH_TOOLTIP_DELAY_MS = 200

/**
 * Sets a bold title above the text, for the tooltip of the mode that is on. The other mode gets a
 * plain sentence about switching to it.
 */
const hint = (title: string, text: string) => (
  <span className="block max-w-60">
    <b className="block font-semibold">{title}</b>
    {text}
  </span>
)

/**
 * Both halves follow from isBasic, so exactly one is pressed. Pro can be pressed and disabled at
 * the same time, when it is the mode in force but can no longer be paid for. Basic can always be
 * chosen.
 */
export function ModeSwitch({ isBasic, isProUnavailable, onBasic, onPro }: ModeChoice) {
  const segment =
    'inline-flex h-8 items-center gap-1.5 rounded-pill px-3.5 text-caption font-medium transition-colors disabled:opacity-40'
  const rest = 'text-ink-soft hover:text-ink'
  const basicHint = isBasic
    ? hint('Basic is on', 'English-only dictation with standard accuracy. Uses 1× usage.')
    : 'Switch to Basic for English-only dictation at 1× usage.'
  const proHint = isBasic
    ? 'Switch to Pro for multilingual dictation in 70+ languages.'
    : hint('Pro is on', `Higher-accuracy, multilingual dictation. Uses ${PRO}× usage.`)
  // The span around the Pro button is there for the tooltip: a disabled button doesn't reliably
  // send pointer events, but the element around it can still receive them.
  return (
    <fieldset
      data-tour-target="account-mode-switch"
      aria-label="Mode"
      className="flex shrink-0 rounded-pill bg-ink/6 p-1"
    >
      <Tooltip text={basicHint} delay={SWITCH_TOOLTIP_DELAY_MS}>
        <button
          type="button"
          aria-pressed={isBasic}
          onClick={onBasic}
          className={`${segment} ${isBasic ? 'bg-accent text-ink-strong' : rest}`}
        >
          <Zap className="size-3.5 fill-current" aria-hidden />
          1× usage
        </button>
      </Tooltip>
      <Tooltip text={proHint} delay={SWITCH_TOOLTIP_DELAY_MS}>
        <span>
          <button
            type="button"
            aria-pressed={!isBasic}
            disabled={isProUnavailable}
            onClick={onPro}
            className={`${segment} ${isBasic ? rest : 'bg-ink-strong text-pro'}`}
          >
            <Zap className="size-3.5 fill-current" aria-hidden />
            {PRO}× usage
          </button>
        </span>
      </Tooltip>
    </fieldset>
  )
}

interface ModeCardsProps extends ModeChoice {
  usage: Usage
  wallet: WalletMeter
  onTopUp(): void
  topUpDisabled: boolean
}

/**
 * The weekly allowance and what is left of it are shown as Basic time, the wallet as Pro time. If
 * billing data is missing, the allowance counts as 0 credits.
 */
export function ModeCards(props: ModeCardsProps) {
  const { usage, wallet, onTopUp, topUpDisabled, isBasic, isProUnavailable, onBasic, onPro } = props
  // Only a balance below zero counts. At 0 credits the card keeps its normal colour and names the
  // rate of usage; at -1 it turns to the danger colour and names the overdraft.
  const isOverdrawn = wallet.signedBalance < 0
  // Turned into Pro time because the Pro card shows it. It appears only when the wallet is
  // overdrawn, and the time left is then given as zero, so that the debt is named once and not
  // also as negative time.
  const overdraft = creditsToTalkTimeSeconds(wallet.overdrawnBy, wallet.secondsPerCredit, 'pro')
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
        features={['Free talk time every week', 'Polished English dictation', 'Runs on your Mac']}
      >
        <Gift className="size-5 shrink-0 text-accent-strong" strokeWidth={1.75} aria-hidden />
        <p className="min-w-0 flex-1">
          <b className="block font-semibold text-ink-strong">
            ~{formatCreditsAsTalkTime(resolveDailyRemaining(usage), 'everyday')} of free talk time left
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
            {formatTalkTime(isOverdrawn ? 0 : wallet.talkTimeSeconds)} left
          </b>
          <span className={`text-caption ${isOverdrawn ? 'text-danger' : 'text-ink-soft'}`}>
            {isOverdrawn ? `Wallet overdrawn by ${formatTalkTime(overdraft)}` : `Charged at ${PRO}× usage`}
          </span>
        </p>
        <span className="pointer-events-auto">
          <TopUpButton
            size="small"
            disabled={topUpDisabled}
            onClick={() => {
              // Starts the purchase before the mode changes and doesn't wait for it to finish. If
              // Pro is unavailable, only the purchase is started.
              onTopUp()
              // Whoever buys talk time here wants to use it.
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
  name: 'Basic' | 'Pro'
  badge: string
  pill?: string
  isSelected: boolean
  /**
   * Stops the card from being selected and fades all of it but the box at the foot, which is the
   * last child. The order of the children matters for this: anything added after the box would
   * leave the box faded.
   */
  isUnavailable?: boolean
  /** Around the selected one. */
  ring: string
  onSelect(): void
  lead: string
  note: string
  /**
   * Takes false so that a condition can be written straight before the text with &&. Nothing is
   * drawn for false or undefined.
   */
  warning?: string | false
  /**
   * Each text is its own React key, so a card can't list the same one twice.
   */
  features: string[]
  /** The box at the foot. */
  children: ReactNode
}

/** All of it selects the mode, but for the buttons on it. */
function ModeCard(props: ModeCardProps) {
  const { name, badge, pill, isSelected, isUnavailable, ring, onSelect, lead, note, warning, features } =
    props
  // Three layers make the whole card clickable without nesting buttons, which HTML forbids. The
  // outer box gives the position, an empty button fills it, and the content lies on top but
  // ignores the pointer, so that clicks fall through to the button. Children that need clicks must
  // set pointer-events-auto, as the wrapper of the top-up button does. The empty button gets its
  // name from the aria-label alone.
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
          <p className="mt-2 w-fit rounded-pill bg-danger-soft px-2.5 py-1 text-caption font-medium text-danger">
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
