/*
 * Builds the list of questions and answers on the billing page. The answers are data made once
 * when the module loads, and several take their figures from shared constants and settings. One of
 * them holds a component instead of finished text, because its example depends on the mode in
 * force and has to be rendered again when that changes.
 */
import type { ReactNode } from 'react'
import { settings } from '../../../../shared/build-settings'
import { billingMode } from '../../../../shared/credits/balance'
import {
  creditsPerMinute,
  formatCreditsAsTalkTime,
  PRO_CREDIT_MULTIPLIER as PRO,
} from '../../../../shared/credits/talk-time'
import { THIS_COMPUTER } from '../../../components/this-computer'
import { Accordion } from '../../../components/ui/accordion'
import { useTranscriptionModeState } from '../../../dictation/transcription-mode'
import { TRIAL_DURATION_DAYS } from '../trial/stage'

/**
 * Feeds only the text of the trial answer, where it is turned into Pro talk time. Changing it
 * grants nobody more credits.
 */
const TRIAL_CREDITS = 5000
/**
 * The sentence below also spells this number out as "ten minutes", so the two have to change
 * together.
 */
const EXAMPLE_MINUTES = 10

/** The wallet is shown as time in the mode in force. */
function WalletExample() {
  const { mode } = useTranscriptionModeState()
  const shown = billingMode(mode)
  const other = shown === 'pro' ? 'everyday' : 'pro'
  const names = { pro: 'Pro', everyday: 'Basic' }
  // Prices the minutes in the other mode and divides by what one minute costs in the shown mode.
  // If Pro cost twice as much per minute, 10 minutes of Pro would take 20 from a wallet shown in
  // Basic, and 10 minutes of Basic would take 5 from one shown in Pro. The result is rounded,
  // hence the "about" in the text.
  const cost = Math.round((EXAMPLE_MINUTES * creditsPerMinute(other)) / creditsPerMinute(shown))
  return (
    <p>
      Your wallet is shown in {names[shown]} time: ten minutes of dictation take {EXAMPLE_MINUTES} minutes
      from it in {names[shown]}, and about {cost} in {names[other]}.
    </p>
  )
}

/**
 * The keys become the values of the accordion's items, and the order here is the order on the
 * page. Keys that look like whole numbers would be moved to the front by Object.entries, so they
 * should stay words.
 */
const questions: Record<string, [question: string, answer: ReactNode]> = {
  expire: [
    'Does talk time expire?',
    `Talk time that you buy never expires, so one top-up can last you months. Trial time ends after ${TRIAL_DURATION_DAYS} days.`,
  ],
  'switch-modes': [
    'Can I switch between Basic and Pro?',
    <>
      <p>
        Yes, whenever you like. You begin in Pro, on free trial time. Basic comes with free talk time every
        week. Pro is for several languages, higher accuracy and better punctuation.
      </p>
      <p>
        Basic uses your free weekly talk time first and draws on your wallet only once that is used up. Pro
        always uses your wallet.
      </p>
    </>,
  ],
  trial: [
    'What is the 14-day trial?',
    `New users get about ${formatCreditsAsTalkTime(TRIAL_CREDITS, 'pro')} of Pro talk time free for two weeks. It is the full Pro, and no card is needed. Unused trial time expires after the trial; talk time that you buy never does.`,
  ],
  refunds: [
    'What about refunds?',
    `Talk time is prepaid and non-refundable. In exceptional cases, where the service fails through a fault on our side, we do refund it: write to ${settings.supportEmail} within 7 days.`,
  ],
  'voice-data': [
    'Is my voice data stored?',
    <>
      <p>
        Not your voice, unless you share recordings in Settings → Privacy. A recording whose text isn't safe
        yet stays on this {THIS_COMPUTER} until you recover or delete it.
      </p>
      <p>
        Your transcripts are kept on this device and, unless you turn off "Save transcription history" in
        Settings, in your account. They leave this device when you sign out.
      </p>
    </>,
  ],
  'credit-multiplier': [
    `What do 1× and ${PRO}× usage mean?`,
    <>
      <p>
        Basic uses talk time at 1×. Pro uses it at {PRO}×, for several languages, higher accuracy and better
        punctuation.
      </p>
      <WalletExample />
    </>,
  ],
  'team-plans': [
    'Team plans?',
    'Coming soon. We are building shared team wallets with usage per seat. Get in touch if you would like early access.',
  ],
}

/**
 * Made outside the component, so that each render hands the accordion the same array.
 */
const items = Object.entries(questions).map(([value, [title, answer]]) => ({
  value,
  title,
  content: <div className="max-w-[640px] space-y-2 select-text">{answer}</div>,
}))

export const Questions = () => (
  <section aria-label="Frequently asked questions">
    <h2 className="mb-3 text-lead font-semibold text-ink-strong">Frequently asked questions</h2>
    <Accordion items={items} />
  </section>
)
