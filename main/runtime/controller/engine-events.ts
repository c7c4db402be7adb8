import type { TimerHandle } from '../../../shared/clock'
import { isCreditsBlockMessage } from '../../../shared/credits/block-message'
import type { DictationState, DictationStatePatch } from '../../ipc/schemas'
import { CREDITS_GRACE_PERIOD_MINUTES, resolveSessionCreditBudgetMs } from '../credits/tiers'
import { classifyTranscriptionError, normalizeTranscriptionRuntimeErrorToast } from '../texts/errors'
import type { DictationControllerContext } from './context'
import type { CreditsCare } from './credits-care'
import { isLive } from './take'
import { secondsSince } from './take-end'

type Status = DictationState['status']

/**
 * Follows the engine. Its patches arrive in the middle of its own calls, so nothing here calls it back: what has
 * to follow runs at the end of the turn.
 */
export function createEngineEvents(
  ctx: DictationControllerContext,
  { creditsCare, stop }: { creditsCare: CreditsCare; stop(source: string): void },
) {
  const { analytics, clock, credits, engine, rescue, system } = ctx.deps
  let creditCap: TimerHandle | undefined

  function stopForCreditCap(): void {
    if (ctx.engineState().status !== 'recording') return
    const { recordingStart, sessionCreditBudgetMs, recordingTranscriptionMode } = ctx.s
    analytics.capture('credit_limit_hit', {
      limit_type: 'recording_cap',
      action_taken: 'stopped_recording',
      budget_ms: sessionCreditBudgetMs,
      grace_period_minutes: CREDITS_GRACE_PERIOD_MINUTES,
      duration_seconds: secondsSince(clock, recordingStart),
      transcription_mode: recordingTranscriptionMode,
    })
    stop('credit-cap-stop')
  }

  /** The wallet pays for so much of a take; the timer ends it there. */
  function watchBudget(status: Status): void {
    clock.clearTimeout(creditCap)
    const { recordingStart, sessionCreditBudgetMs } = ctx.s
    if (status !== 'recording' || sessionCreditBudgetMs === null) return
    const left = recordingStart + sessionCreditBudgetMs - clock.now()
    creditCap = clock.setTimeout(stopForCreditCap, Math.max(0, left))
  }

  function onStatus(previous: Status, next: Status): void {
    const { s } = ctx
    if (next === 'starting') {
      s.recordingStart = clock.now()
      s.sessionCreditBudgetMs = resolveSessionCreditBudgetMs(ctx.transcriptionMode(), credits.getState())
    }
    if (next === 'recording' && s.pendingStopAfterStart) {
      s.pendingStopAfterStart = false
      ctx.defer(() => stop('armed-stop'))
    }
    if (isLive(previous) && !isLive(next)) s.pendingStopAfterStart = false
    ctx.focusedApp.setLive(isLive(next))
    watchBudget(next)
  }

  function onError({ status, error, quotaError }: DictationState): void {
    const { s } = ctx
    const message = quotaError?.message?.trim() || error?.trim() || null
    if (message === s.lastSttError) return
    s.lastSttError = message
    if (!message) return

    const mode = ctx.transcriptionMode()
    analytics.captureException(message, { source: 'widget.stt', status })
    analytics.capture('dictation_failed', {
      failure_stage: 'transcribe',
      error_type: classifyTranscriptionError(error, quotaError !== null),
      error_message: message,
      transcription_mode: mode,
      is_quota_error: quotaError !== null,
    })
    // Offline the cards of start and stop say it better, and a stop in flight may still have the words.
    if (!system.isOnline() || ctx.jobs.isStopping()) return
    if (quotaError || isCreditsBlockMessage(message)) {
      ctx.run('out-of-credits', creditsCare.showOutOfCreditsDialog({ mode }))
      return
    }
    const toast = normalizeTranscriptionRuntimeErrorToast(message, mode)
    if (toast) ctx.presenter.showToast(toast)
  }

  return {
    /** The mirror holds the patch already. */
    onPatch(patch: DictationStatePatch, previous: Status): void {
      const state = ctx.engineState()
      // A stop keeps the recording itself.
      if (patch.rescue && !ctx.jobs.isStopping()) {
        const { reason, transcriptSnapshot } = patch.rescue
        const audio = engine.getCapturedAudio()
        // A recording made in Basic never goes to the cloud, not even to be recovered.
        const mode = ctx.s.recordingTranscriptionMode ?? ctx.transcriptionMode()
        const sttSource = mode === 'soniox' ? 'soniox' : 'local'
        void rescue.save({ audio, reason, sttSource, transcriptSnapshot })
      }
      if (state.status !== previous) onStatus(previous, state.status)
      if ('error' in patch || 'quotaError' in patch || 'status' in patch) onError(state)
      ctx.invalidate()
    },
    dispose: () => clock.clearTimeout(creditCap),
  }
}
