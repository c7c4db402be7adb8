import type { Place } from '../../desktop/text/addon-types'
import type { SelectionCaptureResult, TranscriptionMode } from '../../ipc/schemas'
import type { SpokenTake } from '../ports'
import type { Recording } from './recording'

/** What began a take. */
export type RecordingTrigger = 'hotkey' | 'native_widget' | 'tray' | 'window_api'

export const RECORDING_NATIVE_TRIGGERS = ['fn_key', 'command_bubble', 'command_edge'] as const
/** The widget's gesture behind it. */
export type NativeTrigger = (typeof RECORDING_NATIVE_TRIGGERS)[number]

/** One take, from the press of the key to its text. It has all it needs, so that no later one can touch it. */
export interface Take {
  trigger: RecordingTrigger
  nativeTrigger: NativeTrigger | null
  /** It is spoken with a key held that changes those which paste a text, or is one of them. */
  blocksPaste: boolean
  /** Switching modes leaves it alone. */
  mode: TranscriptionMode
  startedAt: number
  /** How long the wallet pays for it. */
  budgetMs: number | null
  spoken: SpokenTake
  recording: Recording
  /** The copy of what was selected when it began, and where that is. */
  selectionCopy: Promise<SelectionCaptureResult | null>
  selectedIn: Promise<Place | null>
  screenContext: Promise<string>
  /** Its key is up. */
  isReleased: boolean
  /** Ends the work on its words. */
  drop(): void
}

/** A practice text of the tour, which can still be given another style. */
interface LastResult {
  /** What another style is made from. */
  raw: string
  /** What stood around the cursor when it was spoken. */
  screenContext: Promise<string> | null
  /** The history row that later versions are added to. */
  uid: string
  /** The style as the backend named it; empty when it named none. */
  tone: string
  restyles: number
}

export interface AwaitedTake {
  isOver: boolean
  /** It is over because the key is up, and not because somebody took it back. */
  isLetGo: boolean
}

/**
 * What the controller knows besides the takes that are on their way. Replaced as a whole at each deactivation: read it
 * from the context at each use and never keep it over a wait.
 */
export interface TakeState {
  /** When the key to talk went down last. */
  pressedAt: number
  /** A take that waits for the microphone prompt, or for what is left to spend. */
  awaited: AwaitedTake | null
  /** The one that was begun last. */
  take: Take | null
  /** The engine error reported last, so that it is reported once. */
  lastSttError: string | null

  lastResult: LastResult | null
  /** The texts that a rating of the last output reports. */
  lastFeedbackTranscript: { raw: string; polished: string }
  /** The backend's row for that rating, once there is one. */
  feedbackUid: string | null

  /** Something was charged, or refused, since the last word about credits. */
  creditsNudge: {
    /** The mode may have changed since because of it. */
    usedPro: boolean
    /** The user is to hear of it whatever was said before. */
    isDue: boolean
  } | null
}

export const createTakeState = (): TakeState => ({
  pressedAt: 0,
  awaited: null,
  take: null,
  lastSttError: null,
  lastResult: null,
  lastFeedbackTranscript: { raw: '', polished: '' },
  feedbackUid: null,
  creditsNudge: null,
})

export { isLive, isSpoken } from '../../speech/take'
