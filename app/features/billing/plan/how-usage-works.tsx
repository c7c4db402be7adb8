/*
 * Shows a strip of short facts about talk time, Basic and Pro. The facts are a constant list made
 * when the module loads, and the component only maps over it, so nothing here depends on the
 * account or on the mode in force.
 */
import { Languages, type LucideIcon, Wallet, Zap } from 'lucide-react'
import { PRO_CREDIT_MULTIPLIER as PRO } from '../../../../shared/credits/talk-time'
import { THIS_COMPUTER } from '../../../components/this-computer'

interface UsageFact {
  icon: LucideIcon
  /**
   * Background and text colours, used twice: for the square around the icon and for the badge.
   */
  tile: string
  title: string
  /**
   * The markup adds the word "usage" after it. Without a badge that word is left out as well, as
   * for "Talk time".
   */
  badge?: string
  text: string
}

/**
 * The titles serve as React keys, so they must differ. The grid has three columns on wide screens,
 * so a fourth fact would start a second row.
 */
const usageFacts: UsageFact[] = [
  { icon: Wallet, tile: 'bg-basic-soft text-ink', title: 'Talk time', text: 'Pay only for what you dictate' },
  {
    icon: Zap,
    tile: 'bg-accent-soft text-accent-strong',
    title: 'Basic',
    badge: '1x',
    text: `English, transcribed on your ${THIS_COMPUTER}`,
  },
  {
    icon: Languages,
    tile: 'bg-ink-strong text-pro',
    title: 'Pro',
    badge: `${PRO}x`,
    text: '70+ languages, higher accuracy',
  },
]

export const HowUsageWorks = () => (
  <section aria-label="How usage works">
    <h2 className="mb-3 text-lead font-semibold text-ink-strong">How usage works</h2>
    <ul className="grid divide-line rounded-card border border-line max-lg:divide-y lg:grid-cols-3 lg:divide-x">
      {usageFacts.map(({ icon: Icon, tile, title, badge, text }) => (
        <li key={title} className="flex min-w-0 items-center gap-3 p-4">
          <span className={`grid size-9 shrink-0 place-items-center rounded-control ${tile}`}>
            <Icon className="size-4.5" strokeWidth={1.75} aria-hidden />
          </span>
          <div className="min-w-0">
            <p className="flex items-center gap-1.5 font-semibold text-ink-strong">
              {title}
              {badge && (
                <span className="text-caption font-normal text-ink-soft">
                  <span className={`mr-1 rounded-small px-1.5 py-0.5 font-medium ${tile}`}>{badge}</span>
                  usage
                </span>
              )}
            </p>
            <p className="mt-0.5 text-caption text-ink-soft">{text}</p>
          </div>
        </li>
      ))}
    </ul>
  </section>
)
