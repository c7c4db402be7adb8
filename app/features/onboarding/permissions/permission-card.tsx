/*
 * Shows one permission as a list item that ends in a button, a badge or nothing. It neither keeps
 * state nor asks the system itself: a press calls onAllow, and the outcome comes back through
 * `state`. A `help` text outranks the state, taking the place of the description and leaving out
 * both button and badge.
 */
import { Check, type LucideIcon } from 'lucide-react'
import { Button } from '../../../components/ui/button'

interface PermissionCardProps {
  icon: LucideIcon
  title: string
  description: string
  /** How the permission stands; "unneeded" where this desktop has none of its kind. */
  state: 'granted' | 'missing' | 'unneeded'
  /** Whether the button leads to the system's settings, of which it then tells. */
  opensSystemSettings: boolean
  /** What to do where the button would lead nowhere. */
  help?: string
  isLoading: boolean
  onAllow(): void
}

export function PermissionCard(props: PermissionCardProps) {
  const { icon: Icon, title, description, state, opensSystemSettings, help, isLoading, onAllow } = props
  // Also begins the button's aria-label, which adds the title. The button thus keeps its full name
  // for screen readers while it shows only "…".
  const label = opensSystemSettings ? 'Open System Settings' : 'Allow'
  // "unneeded" shares border and check mark with "granted"; only the words in the badge differ.
  return (
    <li
      className={`flex items-center gap-4 rounded-card border bg-card p-5 short:py-3 transition-colors duration-300 ${
        state === 'missing' ? 'border-line-strong' : 'border-accent/60'
      }`}
    >
      <span className="grid size-11 shrink-0 place-items-center rounded-control bg-accent-soft/60 text-accent-strong">
        <Icon className="size-5" aria-hidden />
      </span>
      <div className="min-w-0 flex-1">
        <h2 className="text-lead font-semibold text-ink-strong">{title}</h2>
        <p className="text-ink-soft">{help ?? description}</p>
      </div>
      {help ? null : state === 'missing' ? (
        <Button
          aria-label={`${label} for ${title}`}
          disabled={isLoading}
          onClick={onAllow}
          className="min-w-24"
        >
          {isLoading ? '…' : label}
        </Button>
      ) : (
        <p className="inline-flex animate-appear items-center gap-1.5 rounded-pill bg-accent-soft px-3 py-1.5 font-medium text-accent-strong">
          <Check className="size-4" strokeWidth={3} aria-hidden />
          {state === 'granted' ? 'Allowed' : 'Nothing needed here'}
        </p>
      )}
    </li>
  )
}
