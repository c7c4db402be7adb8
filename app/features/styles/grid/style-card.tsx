/*
 * Shows one style as a card with its tag, name, shortened prompt and apps, and the buttons for
 * what can be done with it. It keeps no state: the parent decides whether the style is new, an
 * untouched copy or the tour's target, and opens the dialogs when the callbacks fire. Sharing is
 * the exception, as its button does the work itself.
 */
import { Archive, Pencil, Plus } from 'lucide-react'
import type { DeviceInstalledApp } from '../../../../main/ipc/schemas'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { IconButton } from '../../../components/ui/icon-button'
import { Tooltip } from '../../../components/ui/tooltip'
import { AppStrip } from '../app-icons'
import { getToneAvatarEntries, storedAppKeys } from '../apps'
import { CardTitle } from '../card-title'
import { isDefaultTone } from '../editing/tone-edit'
import { summarizePrompt } from '../prompt-text'
import { canShareStyle } from '../sharing/can-share'
import { ShareStyleButton } from '../sharing/share-style-button'
import { TagBadge } from '../tag-badge'
import type { TagBadge as Badge } from '../tags'

interface StyleCardProps {
  tone: ToneWithApps
  badge: Badge
  isNew: boolean
  /**
   * Only the share button depends on this: an untouched copy of a template does not get one.
   */
  isUntouchedCopy: boolean
  /** Whether the tour points at this card. */
  isTourTarget: boolean
  /**
   * This is empty until the parent's query for the installed apps has answered, so the card must
   * also render without them.
   */
  apps: readonly DeviceInstalledApp[]
  onEdit(): void
  onAssign(): void
  onArchive(): void
}

export function StyleCard(props: StyleCardProps) {
  const { tone, badge, isNew, isUntouchedCopy, isTourTarget, apps, onEdit, onAssign, onArchive } = props
  // Whichever of the two app buttons is drawn carries this target, so the tour's tooltip finds it
  // with or without assigned apps. On other cards the value is undefined, which leaves the
  // attribute out and keeps the selector to one card.
  const assignTarget = isTourTarget ? 'tour-assign-apps-button' : undefined
  // The strip also picks the button: with at least one entry to show, the icons themselves open
  // the assignment, and otherwise a button with text does.
  const strip = getToneAvatarEntries(storedAppKeys(tone), apps)
  // The line for "New" keeps its height when it is empty, so the names of neighbouring cards stay
  // level. The footer is pushed to the bottom for the same reason, however short the prompt is.
  // The buttons carry the style's name in their labels, because "Edit" alone would sound the same
  // on every card to a screen reader.
  return (
    <article
      data-tour-target={isTourTarget ? 'tour-created-style' : undefined}
      className="relative flex min-h-42 flex-col rounded-card border border-line bg-card p-4 transition-shadow hover:shadow-lg hover:shadow-ink/5"
    >
      <TagBadge {...badge} />
      <div className="h-4 text-[11px] leading-4 font-semibold tracking-wide text-accent-strong uppercase">
        {isNew && 'New'}
      </div>
      <CardTitle name={tone.label} className="mt-1 text-ink-strong" />
      <p dir="auto" className="mt-1 line-clamp-2 break-words text-ink-soft">
        {summarizePrompt(tone.description, 'Refined style instructions')}
      </p>
      <footer data-own-text="" className="mt-auto flex flex-wrap items-center pt-3">
        {strip.shown.length > 0 ? (
          <button
            type="button"
            aria-label={`Map apps for ${tone.label}`}
            data-tour-target={assignTarget}
            onClick={onAssign}
            className="group relative -ml-1 flex h-8 min-w-16 items-center rounded-small px-1"
          >
            <AppStrip {...strip} />
            <span className="absolute inset-0 flex items-center justify-center gap-1 rounded-small bg-accent-soft text-caption font-medium text-accent-strong opacity-0 transition-opacity group-hover:opacity-100">
              <Plus className="size-3.5" aria-hidden />
              Add
            </span>
          </button>
        ) : (
          <button
            type="button"
            aria-label={`Assign apps to ${tone.label}`}
            data-tour-target={assignTarget}
            onClick={onAssign}
            className="-ml-1.5 flex h-8 items-center gap-1 rounded-small whitespace-nowrap px-1.5 text-caption font-medium text-ink-soft transition-colors hover:bg-ink/5 hover:text-ink"
          >
            <Plus className="size-3.5" aria-hidden />
            Assign apps
          </button>
        )}
        <span className="ml-auto flex items-center">
          {isDefaultTone(tone) && (
            <Tooltip text="Move to Templates">
              <IconButton label={`Move ${tone.label} to Templates`} onClick={onArchive}>
                <Archive className="size-4" aria-hidden />
              </IconButton>
            </Tooltip>
          )}
          {canShareStyle(tone, isUntouchedCopy) && <ShareStyleButton tone={tone} />}
          <button
            type="button"
            aria-label={`Edit ${tone.label}`}
            onClick={onEdit}
            className="ml-1 flex h-8 items-center gap-1.5 rounded-small bg-ink/5 px-2.5 text-caption font-medium transition-colors hover:bg-ink/10"
          >
            <Pencil className="size-3.5" aria-hidden />
            Edit
          </button>
        </span>
      </footer>
    </article>
  )
}
