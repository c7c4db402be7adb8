import { billingMode } from '../../../shared/credits/balance'
import type { SelectionCaptureResult } from '../../ipc/schemas'
import { MIC_ACCESS_OFF_TOAST } from '../texts/texts'
import type { Share } from './context'
import type { CreditsCare } from './credits-care'
import { showInternetRequired } from './notices'
import { createRecording } from './recording'
import { isLive, type NativeTrigger, type RecordingTrigger } from './take'
import { tellTour } from './take-end'

export function createTakeStart(
  ctx: Share<
    'about' | 'engineState' | 'focusedApp' | 'invalidate' | 'jobs' | 'presenter' | 's' | 'tones' | 'userUid',
    | 'accountData'
    | 'analytics'
    | 'clock'
    | 'engine'
    | 'host'
    | 'log'
    | 'mode'
    | 'rescue'
    | 'settings'
    | 'system'
  >,
  creditsCare: CreditsCare,
) {
  const { accountData, analytics, engine, log, mode, settings, system } = ctx.deps

  /** The user is told why. */
  function isRefused(): boolean {
    const wanted = mode.getMode()
    if (billingMode(wanted) === 'pro' && !system.isOnline()) {
      showInternetRequired(ctx.presenter)
      return true
    }
    if (creditsCare.isOutOfCreditsForMode(wanted)) return true
    if (system.getMicrophonePermission() === 'denied') {
      ctx.presenter.showToast(MIC_ACCESS_OFF_TOAST)
      return true
    }
    return false
  }

  function resetTake(trigger: RecordingTrigger, nativeTrigger: NativeTrigger | null): void {
    ctx.jobs.yieldToTake()
    ctx.presenter.clearOverlay()
    ctx.tones.showDefault()
    Object.assign(ctx.s, {
      recordingStartPending: true,
      recordingStartSource: trigger,
      recordingNativeTrigger: nativeTrigger,
      lastSttError: null,
      lastResult: null,
      pasteCard: null,
    })
  }

  /** What is selected and what stands around it are read beside the take; the stop collects both. */
  function captureSurroundings(): void {
    const selection: Promise<SelectionCaptureResult | null> = system.copySelection().catch(() => null)
    ctx.s.pendingSelectionCapture = selection
    ctx.s.selectedIn = ctx.focusedApp.refresh()
    ctx.s.screenContextPromise = selection.then(() => system.captureScreenContext()).catch(() => '')
  }

  function announce(trigger: RecordingTrigger): void {
    analytics.capture('dictation_started', {
      trigger,
      ...ctx.about.app(),
      ...ctx.about.start(),
      ...ctx.about.style(ctx.tones.defaultToneId()),
    })
    accountData.revalidateIfStale()
  }

  async function startEngine(trigger: RecordingTrigger): Promise<void> {
    if (system.getMicrophonePermission() === 'not-determined') {
      const { s } = ctx
      await system.requestMicrophonePermissionIfNeeded().catch(() => {})
      // The prompt may stay open for long: by now the user may have cancelled, or signed out.
      if (ctx.s !== s || s.cancelledBeforeStart) return
    }
    ctx.s.recordingTranscriptionMode = mode.getMode()
    ctx.s.recording = createRecording(ctx.deps, ctx.s.recordingTranscriptionMode)
    ctx.s.recording.follow()
    const started = engine.start({
      deviceLabel: settings.getPreferredAudioInputLabel(),
      userUid: ctx.userUid(),
    })
    // The microphone goes first.
    announce(trigger)
    await started
  }

  /** Resolves when the engine has answered, or at once when the take is refused. */
  async function startRecording(
    trigger: RecordingTrigger,
    nativeTrigger: NativeTrigger | null = null,
  ): Promise<void> {
    // Kept over the waits on purpose: what is cleared at the end belongs to this start alone.
    const { s } = ctx
    if (ctx.jobs.isStopping()) {
      log('warn', '[widget] start ignored: previous take still processing', { trigger })
      return
    }
    // Pressed again, the take is to go on.
    s.pendingStopAfterStart = false
    if (s.startInFlight) {
      log('warn', '[widget] start ignored: another start already in flight', { trigger })
      return
    }
    s.startInFlight = true
    s.cancelledBeforeStart = false
    try {
      if (isRefused()) return tellTour(ctx)
      resetTake(trigger, nativeTrigger)
      captureSurroundings()
      await startEngine(trigger)
    } finally {
      s.startInFlight = false
      s.recordingStartPending = false
      if (!isLive(ctx.engineState().status)) s.pendingStopAfterStart = false
      ctx.invalidate()
    }
  }

  return { startRecording }
}
