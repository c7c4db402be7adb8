import { steadyNow, type TimerHandle } from '../../../shared/clock'
import { isCreditsBlockMessage } from '../../../shared/credits/block-message'
import type { DictationState, DictationStatePatch, TranscriptionMode } from '../../ipc/schemas'
import { CREDITS_GRACE_PERIOD_MINUTES } from '../credits/tiers'
import { classifyTranscriptionError, normalizeTranscriptionRuntimeErrorToast } from '../texts/errors'
import { MICROPHONE_LOST_RECOVERY_FOOTER } from '../texts/texts'
import type { DictationControllerContext } from './context'
import type { CreditsCare } from './credits-care'
import { showSavedToHistory } from './notices'
import { secondsSince, tellTour } from './stopped-take'
import { isLive, type Take } from './take'
import type { Endings } from './tell-endings'

type Status = DictationState['status']

/** The longest that a timer can wait: one for longer fires at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1

/**
 * Follows the take that is being spoken. The engine's patches arrive in the middle of its own calls, so nothing here
 * calls it back: what has to follow runs at the end of the turn.
 */
export function createEngineEvents(
  ctx: DictationControllerContext,
  parts: {
    creditsCare: CreditsCare
    endings: Endings
    stop(): Promise<void>
    /** Runs at the end of this turn, unless the controller was deactivated by then. */
    defer(task: () => void): void
  },
) {
  const { analytics, clock } = ctx.deps
  const { creditsCare, endings, stop, defer } = parts
  let creditCap: TimerHandle | undefined

  function stopForCreditCap({ startedAt, budgetMs, mode }: Take): void {
    if (ctx.engineState().status !== 'recording') return
    analytics.capture('credit_limit_hit', {
      limit_type: 'recording_cap',
      action_taken: 'stopped_recording',
      budget_ms: budgetMs,
      grace_period_minutes: CREDITS_GRACE_PERIOD_MINUTES,
      duration_seconds: secondsSince(startedAt),
      transcription_mode: mode,
    })
    ctx.run('credit-cap-stop', stop().then(creditsCare.tellWhyItEnded))
  }

  /** The wallet pays for so much of a take; the timer ends it there. */
  function watchBudget(status: Status): void {
    clock.clearTimeout(creditCap)
    const { take } = ctx.s
    if (status !== 'recording' || !take || take.budgetMs === null) return
    const left = take.startedAt + take.budgetMs - steadyNow()
    creditCap = clock.setTimeout(() => stopForCreditCap(take), Math.min(Math.max(0, left), LONGEST_TIMER_MS))
  }

  function onStatus(next: Status): void {
    ctx.focusedApp.setLive(isLive(next))
    watchBudget(next)
  }

  /** Ends a take that can't go on while its key is still down. The work on a released take ends by itself. */
  function endDeadTake(take: Take, { rescue }: DictationState): void {
    take.isReleased = true
    if (rescue) {
      const heard = { text: rescue.transcriptSnapshot, audio: take.spoken.getSound(), incomplete: true }
      take.recording.keep(heard, rescue.reason)
    }
    take.recording.release()
    tellTour(ctx)
    defer(() => {
      take.spoken.cancel()
      endings.end()
    })
  }

  function onError({ status, error, quotaError }: DictationState): void {
    const { s } = ctx
    const message = quotaError?.message?.trim() || error?.trim() || null
    if (message === s.lastSttError) return
    s.lastSttError = message
    if (!message) return

    const mode = s.take?.mode ?? ctx.transcriptionMode()
    analytics.captureException(message, { source: 'widget.stt', status })
    analytics.capture('dictation_failed', {
      failure_stage: 'transcribe',
      error_type: classifyTranscriptionError(error, quotaError !== null),
      error_message: message,
      transcription_mode: mode,
      is_quota_error: quotaError !== null,
    })
    // The end of a take that was released says it better, and may still have the words.
    if (status !== 'error') return
    const isCredits = quotaError !== null || isCreditsBlockMessage(message)
    ctx.run('explain-failure', explain(message, mode, isCredits))
  }

  async function explain(message: string, mode: TranscriptionMode, isCredits: boolean): Promise<void> {
    const isSaved = (await ctx.s.take?.recording.kept()) === 'saved'
    if (isCredits) return creditsCare.showOutOfCreditsDialog({ mode, isSaved })
    // Nothing but the microphone ends a take that somebody speaks.
    if (isSaved) return showSavedToHistory(ctx.presenter, MICROPHONE_LOST_RECOVERY_FOOTER)
    const toast = normalizeTranscriptionRuntimeErrorToast(message, mode)
    if (toast) ctx.presenter.showToast(toast)
  }

  return {
    /** Called with each patch, which the controller's own copy of the state has by then. */
    onPatch(patch: DictationStatePatch, previous: Status): void {
      const state = ctx.engineState()
      if (state.status !== previous) onStatus(state.status)
      const { take } = ctx.s
      if (state.status === 'error' && take && !take.isReleased) endDeadTake(take, state)
      if ('error' in patch || 'quotaError' in patch || 'status' in patch) onError(state)
      ctx.invalidate()
    },
    dispose: () => clock.clearTimeout(creditCap),
  }
}
