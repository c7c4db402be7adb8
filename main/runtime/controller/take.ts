import type { DictationState, SelectionCaptureResult, TranscriptionMode } from '../../ipc/schemas'

/** What began a take. */
export type RecordingTrigger = 'hotkey' | 'native_widget' | 'tray' | 'window_api'

export const RECORDING_NATIVE_TRIGGERS = ['fn_key', 'command_bubble', 'command_edge'] as const
/** The widget's gesture behind it. */
export type NativeTrigger = (typeof RECORDING_NATIVE_TRIGGERS)[number]

/** Text that can still be given another style. */
export interface LastResult {
  raw: string
  /** The history row that later versions are added to. */
  rowUid: string
  /** The style as the backend named it; empty when it named none. */
  tone: string
  /** When it went into the app itself; null when it only reached the clipboard. */
  pastedAt: number | null
  restyles: number
}

/**
 * What the controller knows of the current take and its result. Replaced as a whole at each deactivation: read it
 * from the context at each use and never keep it over a wait.
 */
export interface TakeState {
  /** A start is on its way, from its first guard to the engine's answer. */
  startInFlight: boolean
  startDispatchedAt: number
  /** The start is certain; the engine has not answered yet. */
  recordingStartPending: boolean
  /** The stop came before the engine was recording: it ends the take as soon as that happens. */
  pendingStopAfterStart: boolean
  /** When a cancel came before the engine was live; 0 for none. */
  pendingCancelAt: number

  recordingStart: number
  recordingStartSource: RecordingTrigger | null
  recordingNativeTrigger: NativeTrigger | null
  /** Pinned before the engine starts: switching modes leaves the running take alone. */
  recordingTranscriptionMode: TranscriptionMode | null
  /** How long the wallet pays for this take. */
  sessionCreditBudgetMs: number | null
  /** The copy of what was selected when the take began. */
  pendingSelectionCapture: Promise<SelectionCaptureResult | null> | null
  screenContextPromise: Promise<string> | null
  /** The engine error reported last, so that it is reported once. */
  lastSttError: string | null

  lastResult: LastResult | null
  /** What the paste-ready card on screen was made of. */
  pasteCard: { raw: string; rowUid: string } | null
  /** The texts that a rating of the last output reports. */
  lastFeedbackTranscript: { raw: string; polished: string }
  /** The backend's row for that rating, once there is one. */
  feedbackUid: string | null

  /** Something was charged since the last word about credits. */
  creditsNudgeArmed: boolean
}

export const createTakeState = (): TakeState => ({
  startInFlight: false,
  startDispatchedAt: 0,
  recordingStartPending: false,
  pendingStopAfterStart: false,
  pendingCancelAt: 0,
  recordingStart: 0,
  recordingStartSource: null,
  recordingNativeTrigger: null,
  recordingTranscriptionMode: null,
  sessionCreditBudgetMs: null,
  pendingSelectionCapture: null,
  screenContextPromise: null,
  lastSttError: null,
  lastResult: null,
  pasteCard: null,
  lastFeedbackTranscript: { raw: '', polished: '' },
  feedbackUid: null,
  creditsNudgeArmed: false,
})

export const isLive = (status: DictationState['status']): boolean =>
  status === 'starting' || status === 'recording' || status === 'stopping'
