import type { DictationState, TranscriptionMode } from '../../ipc/schemas'
import type { About } from '../analytics/about'
import type { FocusedAppTracker } from '../focused-app/tracker'
import type { DictationControllerDeps } from '../ports'
import type { ToneState } from '../styles/tone-state'
import type { WidgetPresenter } from '../widget/presenter'
import type { Jobs } from './jobs'
import type { TakeState } from './take'
import type { WaitingTexts } from './waiting-texts'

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
  readonly waitingTexts: WaitingTexts
  /** What the events of a take tell about it. */
  readonly about: About
  engineState(): DictationState
  /** The live take's mode, else the one that the next take will have. */
  transcriptionMode(): TranscriptionMode
  /** Null when nobody is signed in. */
  userUid(): string | null
  /** Asks for one render at the end of this turn. */
  invalidate(): void
  /** Work that nobody waits for; a failure is logged under the name. */
  run(source: string, task: Promise<unknown>): void
}
