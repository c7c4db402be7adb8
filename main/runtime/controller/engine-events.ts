import type { TimerHandle } from '../../../shared/clock'
import { isCreditsBlockMessage } from '../../../shared/credits/block-message'
import type { DictationState, DictationStatePatch } from '../../ipc/schemas'
import { CREDITS_GRACE_PERIOD_MINUTES, resolveSessionCreditBudgetMs } from '../credits/tiers'
import { classifyTranscriptionError, normalizeTranscriptionRuntimeErrorToast } from '../texts/errors'
import type { Share } from './context'
import type { CreditsCare } from './credits-care'
import { createRecording } from './recording'
import { isLive } from './take'
import { secondsSince, steadyNow, tellTour } from './take-end'

type Status = DictationState['status']

/** A timer for longer fires at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1

/**
 * Follows the engine. Its patches arrive in the middle of its own calls, so nothing here calls it back: what has
 * to follow runs at the end of the turn.
 */
export function createEngineEvents(
  ctx: Share<
    'engineState' | 'focusedApp' | 'invalidate' | 'jobs' | 'presenter' | 'run' | 's' | 'transcriptionMode',
    'analytics' | 'clock' | 'credits' | 'engine' | 'host' | 'rescue' | 'system'
  >,
  parts: {
    creditsCare: CreditsCare
    stop(): Promise<void>
    /** Runs at the end of this turn, unless the controller was deactivated by then. */
    defer(task: () => void): void
  },
) {
  const { analytics, clock, credits, engine, system } = ctx.deps
  const { creditsCare, stop, defer } = parts
  let creditCap: TimerHandle | undefined

  function stopForCreditCap(): void {
    if (ctx.engineState().status !== 'recording') return
    const { recordingStart, sessionCreditBudgetMs, recordingTranscriptionMode } = ctx.s
    analytics.capture('credit_limit_hit', {
      limit_type: 'recording_cap',
      action_taken: 'stopped_recording',
      budget_ms: sessionCreditBudgetMs,
      grace_period_minutes: CREDITS_GRACE_PERIOD_MINUTES,
      duration_seconds: secondsSince(recordingStart),
      transcription_mode: recordingTranscriptionMode,
    })
    ctx.run('credit-cap-stop', stop().then(creditsCare.tellWhyItEnded))
  }

  /** The wallet pays for so much of a take; the timer ends it there. */
  function watchBudget(status: Status): void {
    clock.clearTimeout(creditCap)
    const { recordingStart, sessionCreditBudgetMs } = ctx.s
    if (status !== 'recording' || sessionCreditBudgetMs === null) return
    const left = recordingStart + sessionCreditBudgetMs - steadyNow()
    creditCap = clock.setTimeout(stopForCreditCap, Math.min(Math.max(0, left), LONGEST_TIMER_MS))
  }

  function onStatus(previous: Status, next: Status): void {
    const { s } = ctx
    if (next === 'starting') {
      s.recordingStart = steadyNow()
      s.sessionCreditBudgetMs = resolveSessionCreditBudgetMs(ctx.transcriptionMode(), credits.getState())
    }
    if (next === 'recording' && s.pendingStopAfterStart) {
      s.pendingStopAfterStart = false
      defer(() => ctx.run('armed-stop', stop()))
    }
    if (isLive(previous) && !isLive(next)) {
      s.pendingStopAfterStart = false
      if (!ctx.jobs.isStopping()) {
        s.recording?.release()
        s.recording = null
        tellTour(ctx)
      }
    }
    ctx.focusedApp.setLive(isLive(next))
    watchBudget(next)
  }

  /** A stop keeps the recording itself. */
  function keepDeadTake({ reason, transcriptSnapshot }: NonNullable<DictationState['rescue']>): void {
    const { s, jobs } = ctx
    if (jobs.isStopping()) return
    const recording =
      s.recording ?? createRecording(ctx.deps, s.recordingTranscriptionMode ?? ctx.transcriptionMode())
    const audio = engine.getCapturedAudio()
    recording.keep({ text: transcriptSnapshot, audio, incomplete: true }, reason)
    recording.release()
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
      if (patch.rescue) keepDeadTake(patch.rescue)
      if (state.status !== previous) onStatus(previous, state.status)
      if ('error' in patch || 'quotaError' in patch || 'status' in patch) onError(state)
      ctx.invalidate()
    },
    dispose: () => clock.clearTimeout(creditCap),
  }
}
