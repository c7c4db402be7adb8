import type { DictationState, FocusedApp, TranscriptionMode } from '../../ipc/schemas'
import type { FocusedAppTracker } from '../focused-app/tracker'
import type { AnalyticsProperties, DictationControllerDeps } from '../ports'
import type { ToneState } from '../styles/tone-state'
import type { WidgetPresenter } from '../widget/presenter'
import type { Jobs } from './jobs'
import type { TakeState } from './take'

/**
 * What the controller's parts share. `s`, `focusedApp` and `tones` are replaced at each deactivation: read them
 * from here at each use.
 */
export interface DictationControllerContext {
  readonly deps: DictationControllerDeps
  readonly s: TakeState
  readonly focusedApp: FocusedAppTracker
  readonly tones: ToneState
  readonly presenter: WidgetPresenter
  readonly jobs: Jobs
  engineState(): DictationState
  /** The live take's mode, else the one that the next take will have. */
  transcriptionMode(): TranscriptionMode
  /** Null when nobody is signed in. */
  userUid(): string | null
  /** Whose history a new row belongs to. */
  historyUserId(): string
  /** A take is live, or something is being processed. */
  isSessionActive(): boolean
  /** Asks for one render at the end of this turn. */
  invalidate(): void
  /** Runs at the end of this turn, unless the controller was deactivated by then. */
  defer(task: () => void): void
  /** Work that nobody waits for; a failure is logged under the name. */
  run(source: string, task: Promise<unknown>): void
  /** Analytics properties of the app in front, else of the given one. */
  focusedAppAnalytics(app?: FocusedApp | null): AnalyticsProperties
  toneAnalytics(value: string | null): AnalyticsProperties
  toneSelectionAnalytics(next: string | null, previous: string | null): AnalyticsProperties
  recordingStartAnalytics(): AnalyticsProperties
  widgetSurface(): string
}
