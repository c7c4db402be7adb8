// What the widget shows, worked out from the state of the take. Pure.

import { billingMode } from '../../../shared/credits/balance'
import type { ToneOption, UsageAccess } from '../../backend/account/snapshot'
import type {
  WidgetRecordingPatch,
  WidgetReviewPatch,
  WidgetShellState,
  WidgetTone,
} from '../../desktop/widget/snapshot'
import type { DictationState } from '../../ipc/schemas'
import type { NativeTrigger } from '../controller/take'
import { findTone } from '../styles/find-tone'

export interface WidgetView {
  engine: Pick<DictationState, 'status' | 'audioLevel' | 'audioSamples'>
  /** A start passed its guards and the engine has not answered yet. */
  recordingStartPending: boolean
  isProcessing: boolean
  /** The job at work polishes selected text. */
  isPolishing: boolean
  /** The widget shows nothing of the job at work. */
  suppressed: boolean
  /** The screen is locked: whoever sees it now may be anybody. */
  isLocked: boolean
  nativeTrigger: NativeTrigger | null
  hotkeyLabel: string
  usage: UsageAccess
  toneOptions: ToneOption[]
  toneId: string
  defaultToneId: string
}

/** The level moves in these steps, so that a silent room sends nothing. */
const LEVEL_STEPS = 24

/** While a take is processed the pill keeps its recording look, except where the selection bubble began it. */
export function derivePhase(view: WidgetView): WidgetShellState['phase'] {
  if (view.suppressed) return 'idle'
  const { status } = view.engine
  if (view.recordingStartPending || status === 'starting' || status === 'recording') return 'recording'
  const showsProcessing = view.isProcessing && !view.isPolishing && view.nativeTrigger !== 'command_bubble'
  return showsProcessing ? 'recording' : 'idle'
}

export function buildShellState({ usage, hotkeyLabel }: WidgetView, phase: WidgetShellState['phase']) {
  const widgetMode = billingMode(usage.effectiveSttMode)
  return {
    phase,
    hotkeyLabel,
    widgetMode,
    dictationBlocked: widgetMode === 'everyday' ? !usage.canUseEveryday : !usage.canUseCloud,
    proModeLocked: !usage.canUseCloud,
    everydayAvailable: usage.canUseEveryday,
  } satisfies Partial<WidgetShellState>
}

const toUnit = (value: number) => Math.min(1, Math.max(0, value))

export function buildRecordingPatch(
  { engine }: WidgetView,
  phase: WidgetShellState['phase'],
): WidgetRecordingPatch {
  const recording = phase === 'recording'
  return {
    audioLevel: recording ? Math.round(toUnit(engine.audioLevel) * LEVEL_STEPS) / LEVEL_STEPS : 0,
    audioSamples: recording ? engine.audioSamples.map(toUnit) : [],
    hasTranscript: false,
  }
}

export const toWidgetTones = (options: readonly ToneOption[]): WidgetTone[] =>
  options.map(({ id, label, description }) => ({ id, label, description }))

export function buildReviewPatch(view: WidgetView): WidgetReviewPatch {
  const { toneOptions, toneId, defaultToneId } = view
  const shown = findTone(toneOptions, toneId) ?? findTone(toneOptions, defaultToneId)
  return {
    toneOptions: toWidgetTones(toneOptions),
    activeToneId: toneId,
    toneLabel: shown?.label ?? 'Tone',
    isProcessing: view.isProcessing,
    hasTranscript: false,
  }
}
