import type { FocusedApp, SelectionCaptureResult, TranscriptionMode } from '../../ipc/schemas'
import type { Recording } from './recording'

/** What began a take. */
export type RecordingTrigger = 'hotkey' | 'native_widget' | 'tray' | 'window_api'

export const RECORDING_NATIVE_TRIGGERS = ['fn_key', 'command_bubble', 'command_edge'] as const
/** The widget's gesture behind it. */
export type NativeTrigger = (typeof RECORDING_NATIVE_TRIGGERS)[number]

/** Text that can still be given another style. */
interface LastResult {
  /** What another style is made from. */
  raw: string
  /** What stood around the cursor when it was spoken. */
  screenContext: Promise<string> | null
  /** The history row that later versions are added to. */
  rowUid: string
  /** The style as the backend named it; empty when it named none. */
  tone: string
  /** When it went into the app itself; null when it only reached the clipboard. */
  pastedAt: number | null
  restyles: number
}

/** The card that holds a text which only reached the clipboard. */
export interface PasteCard {
  text: string
  /** What another style is made from. */
  raw: string
  /** What stood around the cursor when it was spoken. */
  screenContext: Promise<string> | null
  /** The style that the text has; null for the words as spoken. */
  toneId: string | null
  rowUid: string
}

/**
 * What the controller knows of the current take and its result. Replaced as a whole at each deactivation: read it
 * from the context at each use and never keep it over a wait.
 */
export interface TakeState {
  /** A start is on its way, from its first guard to the engine's answer. */
  startInFlight: boolean
  /** The start is certain; the engine has not answered yet. */
  recordingStartPending: boolean
  /** The stop came before the engine was recording: it ends the take as soon as that happens. */
  pendingStopAfterStart: boolean
  /** The cancel came before the engine was asked to start: it is not asked any more. */
  cancelledBeforeStart: boolean

  recordingStart: number
  recordingStartSource: RecordingTrigger | null
  recordingNativeTrigger: NativeTrigger | null
  /** Pinned before the engine starts: switching modes leaves the running take alone. */
  recordingTranscriptionMode: TranscriptionMode | null
  /** Of the take that was begun last, until it is settled. */
  recording: Recording | null
  /** How long the wallet pays for this take. */
  sessionCreditBudgetMs: number | null
  /** The copy of what was selected when the take began. */
  pendingSelectionCapture: Promise<SelectionCaptureResult | null> | null
  /** Where that is. */
  selectedIn: Promise<FocusedApp | null> | null
  screenContextPromise: Promise<string> | null
  /** The engine error reported last, so that it is reported once. */
  lastSttError: string | null

  lastResult: LastResult | null
  pasteCard: PasteCard | null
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
  startInFlight: false,
  recordingStartPending: false,
  pendingStopAfterStart: false,
  cancelledBeforeStart: false,
  recordingStart: 0,
  recordingStartSource: null,
  recordingNativeTrigger: null,
  recordingTranscriptionMode: null,
  recording: null,
  sessionCreditBudgetMs: null,
  pendingSelectionCapture: null,
  selectedIn: null,
  screenContextPromise: null,
  lastSttError: null,
  lastResult: null,
  pasteCard: null,
  lastFeedbackTranscript: { raw: '', polished: '' },
  feedbackUid: null,
  creditsNudge: null,
})

export { isLive } from '../../speech/session'
