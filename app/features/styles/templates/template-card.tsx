/*
 * Draws one ready-made style as a card and lets the user add it. The parent owns the text, the
 * badge and whether the style is added; the card itself remembers just that an add is running. A
 * click disables the button until the parent's promise settles, and the button gives way to the
 * "Added" mark once the parent passes isAdded as true.
 */
import { Check } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Button } from '../../../components/ui/button'
import { CardTitle } from '../card-title'
import { summarizePrompt } from '../prompt-text'
import { TagBadge } from '../tag-badge'
import type { TagBadge as Badge } from '../tags'

interface TemplateCardProps {
  label: string
  prompt: string
  /**
   * Null leaves the corner empty.
   */
  badge: Badge | null
  /** Whether the user has the style already. */
  isAdded: boolean
  isDimmed?: boolean
  action: ReactNode
  /**
   * The card waits for this to settle but doesn't look at the outcome, so the caller has to report
   * failures itself and resolve afterwards.
   */
  onAdd(): Promise<void>
}

export function TemplateCard(props: TemplateCardProps) {
  const { label, prompt, badge, isAdded, isDimmed, action, onAdd } = props
  const [isAdding, setAdding] = useState(false)
  return (
    <li
      className={`relative flex min-h-42 min-w-0 flex-col rounded-card border border-line p-4 ${isDimmed ? 'bg-paper' : 'bg-card'}`}
    >
      {badge && <TagBadge {...badge} />}
      <CardTitle name={label} className={`mt-5 ${isDimmed ? 'text-ink-soft' : 'text-ink-strong'}`} />
      <p dir="auto" className="mt-1 line-clamp-2 break-words text-ink-soft">
        {summarizePrompt(prompt, 'Refined writing instructions for consistent tone and structure.')}
      </p>
      <footer className="mt-auto flex justify-end pt-3">
        {isAdded ? (
          <span className="flex h-8 animate-appear items-center gap-1.5 rounded-small bg-accent-soft/50 px-3 text-caption font-medium text-accent-strong">
            <Check className="size-3.5" aria-hidden />
            Added
          </span>
        ) : (
          <Button
            look="secondary"
            size="small"
            disabled={isAdding}
            aria-label={isAdding ? undefined : `Add ${label}`}
            onClick={() => {
              // Set before the work starts, so that a second click can't add the style twice. The
              // finally brings the button back after a failure too.
              setAdding(true)
              void onAdd().finally(() => setAdding(false))
            }}
          >
            {isAdding ? 'Adding…' : action}
          </Button>
        )}
      </footer>
    </li>
  )
}
