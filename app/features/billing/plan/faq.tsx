import type { ReactNode } from 'react'
import { settings } from '../../../../shared/build-settings'
import { formatCreditsAsTalkTime, PRO_CREDIT_MULTIPLIER as PRO } from '../../../../shared/credits/talk-time'
import { Accordion } from '../../../components/ui/accordion'

const TRIAL_CREDITS = 5000
const EXAMPLE_MINUTES = 10

const questions: Record<string, [question: string, answer: ReactNode]> = {
  expire: [
    'Does talk time expire?',
    'No. The talk time in your Pro wallet stays until you use it, so one top-up can last you months.',
  ],
  'switch-modes': [
    'Can I switch between Basic and Pro?',
    <>
      <p>
        Yes, whenever you like. Basic is the default and comes with free talk time that resets every week. Pro
        is for several languages, higher accuracy and better punctuation.
      </p>
      <p>
        Basic uses your free weekly talk time first and draws on your wallet only once that is used up. Pro
        always uses your wallet.
      </p>
    </>,
  ],
  trial: [
    'What is the 14-day trial?',
    `New users get about ~${formatCreditsAsTalkTime(TRIAL_CREDITS, 'pro')} of Pro talk time free for two weeks. It is the full Pro, and no card is needed. Unused trial time expires after the trial; the talk time in your wallet never does.`,
  ],
  refunds: [
    'What about refunds?',
    `Talk time is prepaid and non-refundable. In exceptional cases, where the service fails through a fault on our side, we do refund it: write to ${settings.supportEmail} within 7 days.`,
  ],
  'voice-data': [
    'Is my voice data stored?',
    <>
      <p>
        No. Your audio is processed for a moment and discarded at once. Transcripts stay on your device by
        default and are removed when you log out.
      </p>
      <p>
        If you turn on Sync in Settings, your transcripts are stored on our servers. Otherwise only your usage
        is stored.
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
      <p>
        For example, a {EXAMPLE_MINUTES} minute dictation uses {EXAMPLE_MINUTES} minutes in Basic and{' '}
        {EXAMPLE_MINUTES * PRO} minutes in Pro.
      </p>
    </>,
  ],
  'team-plans': [
    'Team plans?',
    'Coming soon. We are building shared team wallets with usage per seat. Get in touch if you would like early access.',
  ],
}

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
