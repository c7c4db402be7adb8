/*
 * Draws the switch between Basic and Pro, with a tooltip on each half that says what the current
 * mode offers or what a change would bring. It holds no mode of its own: it shows the choice it is
 * given and calls back on a press. It also reads the state of the tour, so that one tooltip can
 * stand open at the step concerned.
 */
import { Zap } from 'lucide-react'
import { PRO_CREDIT_MULTIPLIER as PRO } from '../../../../shared/credits/talk-time'
import { Tooltip } from '../../../components/ui/tooltip'
import { TOUR_STEP_INDEX } from '../../../tour/steps'
import { useTour } from '../../../tour/store'

export interface ModeChoice {
  isBasic: boolean
  /** There is no talk time left that could pay for Pro. */
  isProUnavailable: boolean
  /**
   * May be called while Basic is already on, as the selected half isn't disabled.
   */
  onBasic(): void
  onPro(): void
}

/** The tooltips stand above the switch, so that they cover none of the cards below it. */
const tooltip = { side: 'top', delay: 200 } as const

const hint = (title: string, text: string) => (
  <span className="block max-w-60">
    <b className="block font-semibold">{title}</b>
    {text}
  </span>
)

export function ModeSwitch({ isBasic, isProUnavailable, onBasic, onPro }: ModeChoice) {
  const { isActive, currentStep } = useTour()
  // Each tooltip combines this with its own side of isBasic, so only the one for the selected mode
  // starts open.
  const isExplained = isActive && currentStep === TOUR_STEP_INDEX.tryWembrix
  const segment =
    'inline-flex h-8 items-center gap-1.5 rounded-pill px-3.5 text-caption font-medium transition-colors disabled:opacity-40'
  const rest = 'text-ink-soft hover:text-ink'
  const basicHint = isBasic
    ? hint('Basic is on', 'English-only dictation with standard accuracy. Uses 1× usage.')
    : 'Switch to Basic for English-only dictation at 1× usage.'
  const proHint = isBasic
    ? 'Switch to Pro for multilingual dictation in 70+ languages.'
    : hint('Pro is on', `Higher-accuracy, multilingual dictation. Uses ${PRO}× usage.`)
  // The Pro button sits in a span because browsers don't reliably send pointer events from a
  // disabled button. The span gives the tooltip something to react to, so the hint can show even
  // then. Basic is never disabled and needs no span.
  return (
    <fieldset
      data-own-text=""
      data-tour-target="account-mode-switch"
      aria-label="Mode"
      className="flex shrink-0 rounded-pill bg-ink/6 p-1"
    >
      <Tooltip {...tooltip} text={basicHint} startOpen={isExplained && isBasic}>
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
      <Tooltip {...tooltip} text={proHint} startOpen={isExplained && !isBasic}>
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
