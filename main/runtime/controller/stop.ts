import { raceTimeout } from '../../../shared/clock'
import { sanitizeTranscriptText } from '../../../shared/speech/transcript-text'
import type { SelectionCaptureResult } from '../../ipc/schemas'
import type { TranscriptProcessor } from '../processing/processor'
import {
  GENERIC_FAILURE_TOAST,
  NOT_ENOUGH_WORDS_TOAST,
  OFFLINE_RECOVERY_FOOTER,
  STT_INCOMPLETE_RECOVERY_FOOTER,
  TAKE_NOT_SAVED_TOAST,
} from '../texts/texts'
import type { Share } from './context'
import type { CreditsCare } from './credits-care'
import type { Delivery } from './delivery'
import type { Job } from './jobs'
import { showSavedToHistory } from './notices'
import { waitForQuiet } from './quiet-window'
import { createRecording } from './recording'
import { isLive } from './take'
import {
  createStageTimes,
  type Ending,
  type HeardTake,
  markDone,
  type StoppedTake,
  secondsSince,
  tellTour,
} from './take-end'

const SELECTION_WAIT_MS = 8000
const SELECTION_WAIT_WITHOUT_WORDS_MS = 1000

export function createTakeStop(
  ctx: Share<
    | 'about'
    | 'engineState'
    | 'focusedApp'
    | 'jobs'
    | 'presenter'
    | 'run'
    | 's'
    | 'tones'
    | 'transcriptionMode'
    | 'userUid',
    'accountData' | 'analytics' | 'backend' | 'clock' | 'engine' | 'host' | 'log' | 'rescue' | 'system'
  >,
  parts: { processor: TranscriptProcessor; delivery: Delivery; creditsCare: CreditsCare },
) {
  const { accountData, analytics, backend, clock, engine, host, log, system } = ctx.deps

  /** The request with the words follows in a moment: have the connection open by then. */
  function warmUpBackend(): void {
    if (!backend.baseUrl || !system.isOnline()) return
    void backend.apiFetch(`${backend.baseUrl}/`, { method: 'HEAD' }).catch(() => {})
  }

  async function letLastWordsArrive(): Promise<void> {
    const window = await waitForQuiet(clock, () => ctx.engineState().lastVoiceAt)
    log('log', '[cloud-stt] grace window', window)
  }

  /** Text selected when the take began makes the words a command for it; the tour brings its own. */
  async function findSelection(
    copy: Promise<SelectionCaptureResult | null> | null,
    hasWords: boolean,
  ): Promise<string> {
    const limit = hasWords ? SELECTION_WAIT_MS : SELECTION_WAIT_WITHOUT_WORDS_MS
    const copied = copy && (await raceTimeout(clock, copy, limit, null))
    const tour = host.getTourState()
    const fromTour = tour.active ? tour.commandSelectionText?.trim() : ''
    return fromTour || (copied?.success && copied.text?.trim()) || ''
  }

  /** Ends the recording. It is copied to disk while the services work, which take longer. */
  async function listen(job: Job, take: StoppedTake): Promise<HeardTake> {
    const { mode, recording, stages } = take
    const selectionCopy = ctx.s.pendingSelectionCapture
    let isKept = false
    job.whenTakenAway(() => {
      // After a sign-out nothing of the user may stay behind.
      if (!isKept && ctx.userUid()) recording.keep()
    })

    const soundKept = job.soon(recording.keep)
    if (mode === 'soniox') await job.wait(letLastWordsArrive())
    stages.mark('graceWindow')
    const heard = await job.wait(engine.stop().catch(recording.heardSoFar))
    stages.mark('sttStop')
    await soundKept
    const raw = sanitizeTranscriptText(heard.text)
    const incomplete = heard.incomplete || ctx.engineState().error !== null
    const kept = job.soon(() => {
      isKept = true
      if (raw || incomplete || !system.isOnline()) recording.keep(heard)
      else recording.drop()
    })
    if (!raw) await kept
    const selection = await job.wait(findSelection(selectionCopy, raw !== ''))
    stages.mark('selectionCapture')
    return { ...take, raw, audio: heard.audio, incomplete, selection, kept }
  }

  async function endWithoutWords(job: Job, take: HeardTake): Promise<Ending> {
    analytics.capture('dictation_failed', {
      failure_stage: 'capture',
      error_type: 'no_speech',
      stt_incomplete: take.incomplete,
      is_command_mode: take.selection !== '',
      ...ctx.about.start(),
    })
    analytics.capture('output_discarded', {
      discard_reason: 'empty_transcript',
      surface: ctx.about.surface(),
      ...ctx.about.app(),
      duration_seconds: secondsSince(take.startedAt),
    })
    const footer = system.isOnline() ? STT_INCOMPLETE_RECOVERY_FOOTER : OFFLINE_RECOVERY_FOOTER
    const kept = await job.wait(take.recording.kept())
    return {
      tell() {
        if (kept === 'saved') showSavedToHistory(ctx.presenter, footer)
        else ctx.presenter.showToast(kept === 'failed' ? TAKE_NOT_SAVED_TOAST : NOT_ENOUGH_WORDS_TOAST)
      },
    }
  }

  async function styleAndDeliver(job: Job, take: HeardTake): Promise<Ending> {
    const { mode, raw, selection, screenContext } = take
    const { usage } = accountData.get()
    const styled = await job.wait(
      parts.processor.processTranscript({
        kind: selection ? 'voice_command' : 'dictate',
        text: raw,
        selection,
        toneId: null,
        mode,
        screenContext,
      }),
    )
    take.stages.mark('processTranscript')
    await take.kept
    if (styled.failure === 'refused') {
      const explain = () => parts.creditsCare.showOutOfCreditsDialog({ mode, usage })
      return { tell: () => ctx.run('out-of-credits', explain()) }
    }
    if (styled.failure === 'rejected') return { tell: () => ctx.presenter.showToast(GENERIC_FAILURE_TOAST) }
    return parts.delivery.deliver(job, take, styled)
  }

  async function finish(job: Job): Promise<void> {
    const { s, tones } = ctx
    const mode = s.recordingTranscriptionMode ?? ctx.transcriptionMode()
    const take: StoppedTake = {
      mode,
      startedAt: s.recordingStart,
      styleAtEntry: tones.toneId(),
      recording: s.recording ?? createRecording(ctx.deps, mode),
      selectedIn: s.selectedIn,
      screenContext: s.screenContextPromise,
      stages: createStageTimes(clock),
    }
    const listening = listen(job, take)
    tones.setToneId(tones.resolveAppToneOverrideId(ctx.focusedApp.cached()) ?? tones.defaultToneId())
    void job.soon(() => {
      warmUpBackend()
      void ctx.focusedApp.refresh()
    })

    let ending: Ending = {}
    try {
      const heard = await listening
      ending = await (heard.raw ? styleAndDeliver(job, heard) : endWithoutWords(job, heard))
      job.end()
      markDone(ctx)
      ending.tell?.()
    } finally {
      take.recording.release()
      if (s.recording === take.recording) s.recording = null
      tellTour(ctx, ending.tourOutput)
    }
  }

  return {
    /** Resolves when the text is in the app, or the user knows why it isn't. */
    async stopAndPaste(): Promise<void> {
      if (!ctx.jobs.isStopping()) await ctx.jobs.run('stop', finish)
    },

    /** The application ends in the middle of a take: History offers it at the next start. */
    keepUnfinishedTake(): void {
      if (ctx.jobs.isStopping()) ctx.jobs.takeAllAway()
      else if (isLive(ctx.engineState().status)) ctx.s.recording?.keep()
    },

    /** Drops a take that is live, also when its key was just released. */
    cancelRecordingSession(): void {
      const { s } = ctx
      s.recordingStartPending = false
      s.pendingStopAfterStart = false
      ctx.jobs.cancel('stop')
      analytics.capture('dictation_cancelled', {
        duration_seconds: secondsSince(s.recordingStart),
        ...ctx.about.start(),
        ...ctx.about.style(ctx.tones.toneId()),
      })
      s.recording?.drop()
      s.recording = null
      engine.cancel().catch(() => {})
      markDone(ctx)
    },
  }
}
