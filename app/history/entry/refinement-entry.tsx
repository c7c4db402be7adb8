/*
 * Draws one take of the history: a header with time, app and buttons, and below it the text in the
 * chosen view. The take comes in through props, while the chosen view, the style index and the
 * open delete dialog are state of the mounted entry. variantsOf and findNewStyles decide which
 * chips and styles are offered, and displayText turns view, variant and recovery state into words.
 * Choosing a chip or a written style stays inside; copying, rewriting, retrying and deleting go to
 * the callbacks, and their outcome returns as a changed item or flag.
 */
import { Copy, Trash2 } from 'lucide-react'
import { memo, type Ref, useState } from 'react'
import type { ToneListItem } from '../../../shared/tones/catalogue'
import { ConfirmDialog } from '../../components/confirm-dialog'
import { StepTransition } from '../../components/step-transition'
import { useTimeZone } from '../../components/time-zone'
import { Spinner } from '../../components/ui/spinner'
import type { SpeechHistoryItem } from '../item'
import { formatTimeOnly } from '../time'
import { EntryButton } from './entry-button'
import { FeedbackButtons } from './feedback-buttons'
import { subtleFadeTransition } from './motion'
import { RecoveryControl } from './recovery-control'
import { HistorySelectableChip } from './selectable-chip'
import { displayText, type EntryView, isAwaitingWords, variantsOf } from './shown-text'
import { findNewStyles, StyleMenu } from './style-menu'
import { TypeChip } from './type-chip'

export interface RefinementEntryProps {
  ref?: Ref<HTMLElement>
  /**
   * Whether the entry is drawn without its buttons. It is just as high then, and laid out only when it comes into
   * sight.
   */
  textOnly?: boolean
  /**
   * The chosen view and style are not reset when this becomes another take, so a list has to key
   * its entries by take.
   */
  item: SpeechHistoryItem
  /**
   * The callbacks are handed the take, so one function can serve all entries. A new function on
   * each render would defeat the memo around the entry.
   */
  onCopy(item: SpeechHistoryItem, text: string): void
  /** Called when the user has confirmed that the take is to be deleted. */
  onDelete(item: SpeechHistoryItem): void
  onReprocess(item: SpeechHistoryItem, toneId: string): void
  onRetry(item: SpeechHistoryItem): void
  toneOptions: ToneListItem[]
  /** Whether the take is being rewritten in another style, or recovered. */
  isReprocessing: boolean
  isBeingDeleted?: boolean
  /** Whether the core is still working on the take. */
  rescueInFlight?: boolean
  active?: boolean
  onMouseEnter?(item: SpeechHistoryItem): void
}

const viewNames = { raw: 'Original', command: 'Command', refined: 'Polished' }

/** Chooses which text of a take is shown. A new text that arrives while the entry is shown is the next one. */
function useEntryView(item: SpeechHistoryItem) {
  // While a take waits for recovery, texts that only repeat its words are left out, so an index
  // counts in this list and not in item.processedTexts. When the wait ends such a text comes back:
  // the count goes from 0 to 1, and the entry moves to it.
  const variants = variantsOf(item)
  const count = variants.length
  const last = Math.max(0, count - 1)
  const [selectedView, setSelectedView] = useState<EntryView>(count > 0 ? 'refined' : 'raw')
  const [selectedToneIndex, setSelectedToneIndex] = useState(last)
  const [knownCount, setKnownCount] = useState(count)
  const isCommand = item.type === 'voice_command'
  // State is set while rendering, so React renders again before the old index reaches the screen.
  // setKnownCount has to run on growth and loss alike: otherwise the counts would go on differing
  // and the rendering would loop.
  if (count !== knownCount) {
    setKnownCount(count)
    if (count > knownCount && !isCommand) {
      // With a second variant last becomes 1, which picks the new text as long as new ones are
      // added at the end. A text replaced in place leaves the count, and so the selection, alone.
      setSelectedToneIndex(last)
      setSelectedView('refined')
    }
  }
  // After a loss the stored index may point past the end: with 2 chosen and one variant left, this
  // gives 0. A command keeps its index, and the lookup below falls back to the first variant.
  const index = isCommand ? selectedToneIndex : Math.min(selectedToneIndex, last)
  // A refined view without variants turns into raw, except for a command, whose own processedText
  // displayText can still show.
  return {
    variants,
    index,
    variant: variants[index] ?? variants[0],
    view: count === 0 && selectedView === 'refined' && !isCommand ? 'raw' : selectedView,
    setSelectedView,
    showVariant(position: number) {
      setSelectedToneIndex(position)
      setSelectedView('refined')
    },
  }
}

/** Shows one take. It changes nothing by itself: whoever shows it does, and tells how it went. */
export const RefinementEntry = memo(function RefinementEntry(props: RefinementEntryProps) {
  const {
    item,
    textOnly = false,
    toneOptions,
    isReprocessing,
    isBeingDeleted = false,
    rescueInFlight = false,
    active = false,
  } = props
  const { variants, index, variant, view, setSelectedView, showVariant } = useEntryView(item)
  // Holds only whether the dialog is open. onDelete runs on confirmation, and the progress comes
  // back as isBeingDeleted.
  const [isDeleting, setDeleting] = useState(false)
  useTimeZone()

  const isCommand = item.type === 'voice_command'
  const views: EntryView[] = ['raw']
  if (isCommand && item.voiceCommandName) views.push('command')
  if (variants.length > 0) views.push('refined')
  // A waiting take with nothing written offers no styles, which also removes the menu below.
  // Otherwise, with Email and Casual as options and a variant in Email, only Casual is left.
  const newStyles = item.rescuePending && variants.length === 0 ? [] : findNewStyles(toneOptions, variants)
  const hasStyles = !isCommand && variants.length + newStyles.length > 0
  const isWaiting = view === 'raw' && isAwaitingWords(item)
  const waitingLook = rescueInFlight ? 'animate-pulse text-ink-soft' : 'text-[#8A5A00]'
  // The copy button hands over this same string, so it follows the chosen view and style. If it is
  // empty, no paragraph is drawn.
  const text = displayText(item, { view, variant, isInFlight: rescueInFlight })
  // Nothing of a take needs recovering while its words are still to come.
  const app = rescueInFlight && isWaiting ? '' : item.appName.trim()

  return (
    <article
      ref={props.ref}
      data-entry={item.uid}
      onMouseEnter={() => props.onMouseEnter?.(item)}
      // Whatever has been drawn keeps its height, wherever the list is scrolled to.
      className={`group @container rounded-card px-4 py-3 transition-colors [contain-intrinsic-size:auto_160px] ${active ? 'bg-paper' : ''} ${textOnly ? '[content-visibility:auto]' : ''}`}
    >
      {/* In a narrow window the buttons have a line of their own, which is kept free where they are missing. */}
      <header className="flex min-h-8 items-center gap-x-2 @max-lg:min-h-14 @max-lg:flex-wrap @max-lg:content-start">
        <p className="min-w-0 truncate text-caption text-ink-soft tabular-nums @max-lg:h-6 @max-lg:basis-full @max-lg:leading-6">
          <time dateTime={item.created}>{formatTimeOnly(item.created)}</time>
          {app && app.toLowerCase() !== 'unknown' && ` | ${app}`}
        </p>
        {!textOnly && (
          <>
            <TypeChip item={item} active={active} />
            <div className="flex shrink-0">
              {views.map((each) => (
                <HistorySelectableChip
                  key={each}
                  active={view === each}
                  layoutId={`refinement-${item.uid}-seg`}
                  highlightClassName={`rounded-pill ${active ? 'bg-accent-soft/70' : 'bg-ink/5'}`}
                  onClick={() => setSelectedView(each)}
                >
                  {viewNames[each]}
                </HistorySelectableChip>
              ))}
            </div>
            {hasStyles && (
              <StyleMenu
                variants={variants}
                selectedIndex={index}
                newStyles={newStyles}
                isReprocessing={isReprocessing}
                onVariant={showVariant}
                onNewStyle={(toneId) => {
                  // Where variants exist, the selected one stays on screen until a new one raises
                  // the count. Where there are none, the view stays raw until then.
                  setSelectedView('refined')
                  props.onReprocess(item, toneId)
                }}
              />
            )}
            {item.rescuePending && (
              <RecoveryControl
                isInFlight={rescueInFlight}
                isRetrying={isReprocessing}
                onRetry={() => props.onRetry(item)}
              />
            )}
            {isBeingDeleted ? (
              <output className="ml-auto flex shrink-0 items-center gap-1.5 text-caption text-ink-soft">
                <Spinner className="size-3" />
                Deleting…
              </output>
            ) : (
              <div
                className={`ml-auto flex shrink-0 transition-opacity group-hover:opacity-100 group-has-focus-visible:opacity-100 ${active ? '' : 'opacity-0'}`}
              >
                <FeedbackButtons item={item} variant={variant} />
                <EntryButton label="Copy" onClick={() => props.onCopy(item, text)}>
                  <Copy className="size-4" aria-hidden />
                </EntryButton>
                <EntryButton label="Delete" className="text-danger" onClick={() => setDeleting(true)}>
                  <Trash2 className="size-4" aria-hidden />
                </EntryButton>
              </div>
            )}
          </>
        )}
      </header>
      <StepTransition step={`${view} ${index}`} direction={0} timing={subtleFadeTransition}>
        {text && (
          <p
            dir="auto"
            className={`mt-1 max-w-[72ch] wrap-anywhere whitespace-pre-wrap select-text ${isWaiting ? waitingLook : 'text-ink-strong'}`}
          >
            {text}
          </p>
        )}
      </StepTransition>
      <ConfirmDialog
        open={isDeleting}
        onOpenChange={setDeleting}
        title="Delete this history item?"
        description="This removes the refinement from your history. This cannot be undone."
        onConfirm={() => props.onDelete(item)}
      />
    </article>
  )
})
