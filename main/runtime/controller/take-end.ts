import type { RuntimeClock } from '../ports'
import type { DictationControllerContext } from './context'

/**
 * The take is over and the widget idle. Whatever the user is to be told comes after this, since it closes the toast
 * or card of the take.
 */
export function markDone(ctx: DictationControllerContext): void {
  ctx.s.lastResult = null
  ctx.s.pendingSelectionCapture = null
  ctx.s.screenContextPromise = null
  ctx.tones.showDefault()
  ctx.deps.engine.reset()
  ctx.presenter.clearOverlay()
}

export const secondsSince = (clock: RuntimeClock, startedAt: number): number =>
  Math.max(1, Math.round((clock.now() - startedAt) / 1000))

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
