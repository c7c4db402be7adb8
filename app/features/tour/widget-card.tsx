/*
 * Lets somebody try dictation, polishing and a voice command with the real widget, and shows each
 * resulting text on a card. The number of text versions gathered so far is the progress: it
 * decides the ticked badges, the hints and what the widget is told to expect. Texts come from
 * useWidgetTakes and from the demo that shows them, and both end up in the same list. Effects pass
 * the state on to the dictation code and, through window.conveyor, to the widget; leaving the card
 * switches both off.
 */
import { Check } from 'lucide-react'
import { type ReactNode, useCallback, useEffect, useState } from 'react'
import type { UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import { Spinner } from '../../components/ui/spinner'
import { useRecordingShortcut } from '../../dictation/recording-shortcut'
import { BothGestures, handsFreeOf } from '../../dictation/shortcuts/recording-hint'
import { setTourRecordingState } from '../../dictation/tour-recording'
import { useIsWindowInFront } from '../../dictation/window-focus'
import type { PageKey } from '../../navigation/navigation'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { useTourStore } from '../../tour/store'
import { TourAnchoredCard } from './anchored-card'
import { type OutputVersion, withReported, withSeen } from './output-versions'
import { PolishedOutputDemo } from './polished-output-demo'
import { useWidgetTakes } from './widget-takes'

const WIDGET_STEP_INDEX = TOUR_STEP_INDEX.widget
/**
 * In the order in which they are tried: a badge is ticked when its index is below the number of
 * versions, and the step is done when there are as many versions as entries.
 */
const WIDGET_ACTIONS = ['Dictate', 'Polish', 'Durur Command'] as const
const EXAMPLE_SENTENCE =
  'Hey, just following up on our chat can we still meet thursday afternoon to go over the plan?'
const VOICE_COMMAND_TOAST_MESSAGE = 'Translate to Hindi'
const DICTATION_ADDITIONAL_INSTRUCTIONS =
  'Use a neutral, clear, and balanced tone. Avoid slang, emojis, and overly casual language. Keep sentences concise and easy to understand.'

/** The tour's first step: three real takes with the widget, whose texts appear on this card beside any page. */
export function TourWidgetCard({ page }: { page: PageKey }) {
  // The initial value is read once, so this stays the page on which the card appeared, however the
  // prop changes.
  const [firstPage] = useState(page)
  const [versions, setVersions] = useState<readonly OutputVersion[]>([])
  // Keeps one identity, as the effect below depends on it. The updater form works on the newest
  // list, so versions needn't be a dependency.
  const register = useCallback((text: string) => setVersions((known) => withSeen(known, text)), [])
  const { isForTour, isRecording, isHeld, isProcessing, output } = useWidgetTakes((text) =>
    setVersions((known) => withReported(known, text)),
  )
  const { hotkeys, label, isResolved } = useRecordingShortcut()
  const isInFront = useIsWindowInFront()
  const done = versions.length
  const latest = versions.at(-1)?.text ?? ''
  const isForCommand = done === 2
  // With 0 versions there is no action, with 1 it is 'polish', with 2 'voice', and from 3 on none
  // again.
  const selectionAction = done === 1 ? 'polish' : isForCommand ? 'voice' : null

  // A text found in the history doesn't pass through the report callback above, so it enters the
  // list this way.
  useEffect(() => register(output), [output, register])
  useEffect(() => {
    if (done >= WIDGET_ACTIONS.length) useTourStore.markStepDone(WIDGET_STEP_INDEX)
  }, [done])

  useEffect(() => {
    // Sent again whenever a version is added, so that the next take finds the right state. The
    // first take gets the instructions, the third the latest text to work on, and the second
    // neither.
    setTourRecordingState({
      active: isForTour,
      additionalInstructions: done === 0 ? DICTATION_ADDITIONAL_INSTRUCTIONS : null,
      commandSelectionText: isForCommand ? latest : null,
    })
  }, [isForTour, done, isForCommand, latest])
  useEffect(() => {
    const { setWidgetTourHighlight } = window.conveyor.app
    // Until the shortcut is resolved, label may not be the one to show, so nothing is sent. A
    // failed call is ignored, since the card works without the highlight.
    if (!isResolved) return
    void setWidgetTourHighlight({
      active: isInFront,
      shortcut: label,
      coachSelectionConfirm: true,
      selectionAction,
    }).catch(() => {})
  }, [isInFront, isResolved, label, selectionAction])
  // Has no dependencies, so it cleans up when the card goes. As the cleanup of the effects above,
  // it would switch the widget off and on again at every change.
  useEffect(
    () => () => {
      void window.conveyor.app.setWidgetTourHighlight({ active: false }).catch(() => {})
      setTourRecordingState({ active: false })
    },
    [],
  )

  const isBusy = isRecording || isProcessing
  // A take without words leaves the text as it was, to be tried again.
  const text = latest || output
  // A new take empties output, so Progress replaces the earlier text while somebody speaks. During
  // a voice command Progress stays, as it shows the text being changed itself.
  const showsText = isBusy ? output !== '' && !isForCommand : text !== ''
  const isLit = isBusy || text !== ''
  return (
    // A page that is opened meanwhile is there to be used, and doesn't go dark.
    <TourAnchoredCard stepIndex={WIDGET_STEP_INDEX} dimBackground={isLit && page === firstPage} glow={isLit}>
      <header className="flex items-center gap-3 border-b border-line px-4 py-3">
        <h2 className="font-semibold text-ink-strong">Widget</h2>
        <ol className="ml-auto flex gap-3 text-caption text-ink-soft">
          {WIDGET_ACTIONS.map((action, index) => (
            <li key={action} className="flex items-center gap-1.5">
              <Badge number={index + 1} isDone={index < done} />
              {action}
            </li>
          ))}
        </ol>
      </header>
      <div className="h-[150px] p-4">
        {showsText ? (
          <PolishedOutputDemo
            key={done}
            text={text}
            onOutputText={register}
            autoHighlight={done < WIDGET_ACTIONS.length}
            {...hintsFor(done)}
          />
        ) : (
          <Progress
            isRecording={isRecording}
            isHeld={isHeld}
            isProcessing={isProcessing}
            commandFor={isForCommand ? latest : null}
            hotkeys={hotkeys}
          />
        )}
      </div>
    </TourAnchoredCard>
  )
}

/**
 * Counts versions: below 2 the hint is to polish, at exactly 2 to try a voice command, and above
 * that there is nothing left to suggest.
 */
function hintsFor(done: number): { selectionHint: string; caption?: string } {
  if (done < 2) return { selectionHint: 'Hover & click to Polish', caption: 'Highlight text, then Polish.' }
  if (done > 2) return { selectionHint: '' }
  return {
    selectionHint: 'Try a voice command next',
    caption: 'Now try a voice command to change it further.',
  }
}

const Badge = ({ number, isDone }: { number: number; isDone: boolean }) => (
  <span
    className={`grid size-4 place-items-center rounded-pill text-[11px] font-semibold ${
      isDone ? 'bg-success text-white' : 'bg-line text-ink-soft'
    }`}
  >
    {isDone ? <Check className="size-2.5" strokeWidth={4} aria-label="Done" /> : number}
  </span>
)

interface ProgressProps {
  isRecording: boolean
  /** Whether the take ends when the key is let go of. */
  isHeld: boolean
  isProcessing: boolean
  /** The text that a spoken command is for. */
  commandFor: string | null
  hotkeys: UserHotkeys
}

function Progress({ isRecording, isHeld, isProcessing, commandFor, hotkeys }: ProgressProps) {
  const example = `“${EXAMPLE_SENTENCE}”`
  // Comes before the plain recording and processing cases, which would match too and show the
  // example sentence instead of the selected text. Only null means that there is no command.
  if (commandFor !== null && (isRecording || isProcessing)) {
    return (
      <div className="flex h-full flex-col gap-2">
        <Status isRecording={isRecording}>
          {isRecording ? 'Listening for your voice command…' : 'Applying your voice command…'}
        </Status>
        {isRecording && <p className="text-caption text-ink-soft">Try: “{VOICE_COMMAND_TOAST_MESSAGE}”</p>}
        <p className="scrollbar-none min-h-0 overflow-y-auto whitespace-pre-line text-ink-soft">
          {commandFor}
        </p>
      </div>
    )
  }
  if (isRecording) {
    return (
      <>
        <Status isRecording>
          {isHeld ? 'Listening… Let go of the key to stop.' : `Listening (${howToStop(hotkeys)} to stop)...`}
        </Status>
        <p className="mt-2 text-ink-soft italic">{example}</p>
      </>
    )
  }
  if (isProcessing) {
    return (
      <>
        <Status>Refining your words…</Status>
        <p className="mt-2 text-ink-soft">{example}</p>
      </>
    )
  }
  return (
    <>
      <p className="text-ink-soft">
        <BothGestures hotkeys={hotkeys} /> and say:
      </p>
      <p className="mt-2 text-lead text-ink-strong">{example}</p>
    </>
  )
}

/**
 * Puts the gesture before the key: 'double-tap' with a key labelled Fn gives "Double-Tap Fn". Used
 * for takes that don't end by letting go of a key.
 */
function howToStop(hotkeys: UserHotkeys): string {
  const { gesture, key } = handsFreeOf(hotkeys)
  return `${{ tap: 'Tap', 'double-tap': 'Double-Tap', hold: 'Hold' }[gesture]} ${key}`
}

/**
 * The status role lets screen readers announce a change of the text without moving the focus.
 */
const Status = ({ isRecording = false, children }: { isRecording?: boolean; children: ReactNode }) => (
  <p role="status" className="flex items-center gap-2 font-medium text-ink-strong">
    {isRecording ? <span className="size-2 animate-pulse rounded-pill bg-danger" /> : <Spinner />}
    {children}
  </p>
)
