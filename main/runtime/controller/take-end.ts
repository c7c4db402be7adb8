import type { RuntimeClock } from '../../../shared/clock'
import type { FocusedApp, TranscriptionMode } from '../../ipc/schemas'
import type { StyledText } from '../processing/processor'
import type { Share } from './context'
import type { Recording } from './recording'

/** A take whose key was released. */
export interface StoppedTake {
  mode: TranscriptionMode
  startedAt: number
  /** The style that the widget showed while the user spoke. */
  styleAtEntry: string
  recording: Recording
  /** Where the selected text is, if there is any. */
  selectedIn: Promise<FocusedApp | null> | null
  screenContext: Promise<string> | null
  stages: ReturnType<typeof createStageTimes>
}

export interface HeardTake extends StoppedTake {
  /** The words as spoken; empty when there were none. */
  raw: string
  audio: Int16Array
  /** The speech service never confirmed the end. */
  incomplete: boolean
  /** The selected text that the words are a command for; empty for plain dictation. */
  selection: string
  /** Resolves when words and sound are on disk, or can't be. */
  kept: Promise<void>
}

/** A take's finished text. */
export interface Output {
  take: HeardTake
  styled: StyledText
  /** Its row in History. */
  uid: string
  /** The name of its style. */
  tone: string
  app: FocusedApp | null
  durationSeconds: number
}

/** Another style is wanted for what a command gave, not for the words of the command. */
export const restylable = ({ raw, selection }: HeardTake, text: string): string => (selection ? text : raw)

/** What is left to do once the widget is idle again. */
export interface Ending {
  /** Tells the user how the take ended, unless the text in the app says it all. */
  tell?(): void
  /** What a practice take of the tour gave. */
  tourOutput?: string
}

/** Its card waits for what a take gives, also when that is nothing. */
export function tellTour({ deps: { host } }: Share<never, 'host'>, text = ''): void {
  if (host.getTourState().active) host.publishTourOutput(text)
}

/**
 * The take is over and the widget idle. Whatever the user is to be told comes after this, since it closes the toast
 * or card of the take.
 */
export function markDone(ctx: Share<'presenter' | 's' | 'tones', 'engine'>): void {
  ctx.s.lastResult = null
  ctx.s.pendingSelectionCapture = null
  ctx.s.screenContextPromise = null
  ctx.tones.showDefault()
  ctx.deps.engine.reset()
  ctx.presenter.clearOverlay()
}

/** The time of day, but it goes on evenly when the computer's clock is set while somebody speaks. */
export const steadyNow = (): number => Math.round(performance.timeOrigin + performance.now())

export const secondsSince = (startedAt: number): number =>
  Math.max(1, Math.round((steadyNow() - startedAt) / 1000))

type StopStage = 'graceWindow' | 'sttStop' | 'selectionCapture' | 'processTranscript' | 'systemPaste'

/** How long the stages between release and text took, each counted from the one before. */
export function createStageTimes({ now }: RuntimeClock) {
  const startedAt = now()
  let last = startedAt
  const times: Partial<Record<StopStage, number>> = {}
  return {
    times,
    mark(stage: StopStage): void {
      times[stage] = now() - last
      last = now()
    },
    totalMs: () => now() - startedAt,
  }
}
