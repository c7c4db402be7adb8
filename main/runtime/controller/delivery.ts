import { randomUUID } from 'node:crypto'
import type { FocusedApp, SystemPasteResult } from '../../ipc/schemas'
import { buildInsertionOutcomeAnalytics } from '../analytics/properties'
import type { StyledText } from '../processing/processor'
import { findTone } from '../styles/find-tone'
import { AUTO_TONE_ID } from '../styles/tone-state'
import { buildManualPasteToastMessage, buildUnverifiedPasteToastMessage } from '../texts/errors'
import {
  GENERIC_FAILURE_TOAST,
  ORIGINAL_TRANSCRIPT_INSERTED_TOAST,
  STT_INCOMPLETE_RECOVERY_FOOTER,
  TAKE_NOT_SAVED_TOAST,
  TRANSCRIPTION_TIMEOUT_TOAST,
} from '../texts/texts'
import type { Share } from './context'
import { buildHistoryMeta } from './history-meta'
import type { InsertionReport } from './insertion'
import type { Job } from './jobs'
import { showSavedToHistory } from './notices'
import { type Ending, type HeardTake, secondsSince } from './take-end'

const LONG_SESSION_SECONDS = 60
const SLOW_PROCESSING_MS = 10_000

const isAuto = (tone: string) => tone.toLowerCase() === 'auto'

/** A text that reached the app, or at least the clipboard. */
interface Pasted {
  take: HeardTake
  styled: StyledText
  /** Its row in History. */
  uid: string
  tone: string
  app: FocusedApp | null
  result: SystemPasteResult | null
  pasteMode: string
  /** Words may be missing, and the recording that has them is kept. */
  isCut: boolean
  durationSeconds: number
}

/** Another style is wanted for what a command gave, not for the words of the command. */
const restylable = ({ raw, selection }: HeardTake, text: string): string => (selection ? text : raw)

export type Delivery = ReturnType<typeof createDelivery>

/** Brings the finished text to where it belongs: the app in front, History, or the tour. */
export function createDelivery(
  ctx: Share<
    'about' | 'focusedApp' | 'presenter' | 'run' | 's' | 'tones' | 'userUid',
    'analytics' | 'audioAnalytics' | 'clock' | 'credits' | 'db' | 'host' | 'log' | 'system' | 'widget'
  >,
  report: InsertionReport,
) {
  const { analytics, audioAnalytics, clock, credits, db, host, log, system, widget } = ctx.deps

  /** What History calls the style. */
  function nameStyle({ text, tone }: StyledText, { raw, styleAtEntry }: HeardTake): string {
    if (tone && !isAuto(tone)) return tone
    if (text === raw) return 'Original'
    const options = ctx.tones.options()
    const shown = findTone(options, styleAtEntry) ?? findTone(options, ctx.tones.defaultToneId())
    return shown?.label ?? 'Neutral'
  }

  /** Resolves to whether the row is there. */
  async function saveRow(
    take: HeardTake,
    row: { uid: string; text: string; tone: string; app: FocusedApp | null; durationSeconds: number },
  ): Promise<boolean> {
    const { raw, selection, audio } = take
    const meta = buildHistoryMeta(ctx, row.app, row.durationSeconds)
    try {
      await db.saveNewTranscription(
        {
          uid: row.uid,
          cleanedTranscript: row.text,
          originalTranscript: raw,
          tone: row.tone,
          appLabel: meta.appName,
          type: selection ? 'voice_command' : 'dictate',
          ...(selection && { voiceCommandRaw: selection, voiceCommandName: raw }),
        },
        meta,
      )
    } catch (error) {
      analytics.captureException(error, { source: 'widget.save_history' })
      return false
    }
    if (audio.length > 0) {
      const processedText = [{ polishedText: row.text, toneName: row.tone }]
      ctx.run(
        'audio-analytics',
        audioAnalytics.upload({ transcriptionId: row.uid, audio, rawText: raw, processedText }),
      )
    }
    return true
  }

  /** Both count the use, whether or not they show anything. */
  function askForRating(surface: string, durationSeconds: number, processingMs: number): void {
    const slow = processingMs >= SLOW_PROCESSING_MS && 'slow_processing'
    const trigger = durationSeconds >= LONG_SESSION_SECONDS ? 'long_session' : slow
    const shown = (prompt_type: string, more = {}) =>
      analytics.capture('prompt_shown', { prompt_type, surface, ...more })
    widget.showFeedbackBanner(trigger !== false).then(
      (isShown) => isShown && shown('transcription_feedback', { trigger }),
      () => {},
    )
    widget.checkAndMaybeShowRatingPrompt().then(
      (prompt) => prompt && shown(prompt),
      () => {},
    )
  }

  function countStyleUse(styled: StyledText, shownToneId: string): void {
    const options = ctx.tones.options()
    const named = isAuto(styled.tone) ? undefined : findTone(options, styled.tone)
    const used = named ?? findTone(options, shownToneId) ?? findTone(options, ctx.tones.defaultToneId())
    if (used && used.id !== AUTO_TONE_ID) void ctx.tones.bumpToneUsage(used.id)
  }

  function captureCompletion({ take, styled, app, result, pasteMode, durationSeconds }: Pasted): void {
    const { raw, mode, selection, incomplete, stages } = take
    const { times } = stages
    const shared = {
      surface: ctx.about.surface(),
      ...ctx.about.start(),
      ...ctx.about.app(app),
      ...ctx.about.style(styled.tone || take.styleAtEntry),
    }
    analytics.capture('dictation_completed', {
      ...shared,
      job_type: selection ? 'voice_command' : 'dictate',
      selection_char_count: selection ? selection.length : undefined,
      duration_seconds: durationSeconds,
      latency_total_ms: stages.totalMs(),
      latency_selection_capture_ms: times.selectionCapture,
      latency_grace_window_ms: times.graceWindow,
      latency_stt_stop_ms: times.sttStop,
      latency_process_transcript_ms: times.processTranscript,
      latency_system_paste_ms: times.systemPaste,
      raw_transcript_length: raw.length,
      processed_transcript_length: styled.text.length,
      stt_incomplete: incomplete,
      credits_charged: credits.estimateCharge({ rawTranscript: raw, mode }),
      transcription_mode: mode,
      paste_mode: pasteMode,
      is_command_mode: selection !== '',
    })
    analytics.capture('style_applied', {
      ...shared,
      usage_context: 'widget_recording',
      outcome: 'applied',
    })
    const { clipboardOnly, verified } = result ?? {}
    const toPasteLength = styled.text.length
    log('log', '[widget] stopAndPaste paste result', { clipboardOnly, verified, toPasteLength })
    log('log', '[widget] post-release latency breakdown', { totalMs: stages.totalMs(), ...times })
  }

  /** Nothing, when the text stands where it should, whole and in its style. */
  function tellPasted({ take, styled, uid, tone, result, pasteMode, isCut }: Pasted): void {
    const { text, failure } = styled
    const timedOut = failure === 'timeout'
    const { platform } = system
    if (pasteMode === 'clipboard_only') {
      if (timedOut) showSavedToHistory(ctx.presenter, buildManualPasteToastMessage(result?.error, platform))
      else {
        const { screenContext } = take
        const toneId = findTone(ctx.tones.options(), tone)?.id ?? null
        const card = { text, raw: restylable(take, text), screenContext, toneId, rowUid: uid }
        report.showPasteReadyDialog(card, { footerText: isCut ? STT_INCOMPLETE_RECOVERY_FOOTER : null })
      }
    } else if (isCut) showSavedToHistory(ctx.presenter, STT_INCOMPLETE_RECOVERY_FOOTER)
    else if (pasteMode === 'auto_paste_unverified') {
      const message = buildUnverifiedPasteToastMessage(platform)
      if (timedOut) showSavedToHistory(ctx.presenter, message)
      else ctx.presenter.showToast(message)
    } else if (timedOut) ctx.presenter.showToast(ORIGINAL_TRANSCRIPT_INSERTED_TOAST)
  }

  async function deliver(job: Job, take: HeardTake, styled: StyledText): Promise<Ending> {
    const { raw, selection, recording, incomplete, stages, screenContext, styleAtEntry } = take
    const { text, failure } = styled
    const isTour = host.getTourState().active

    // The words of a command that was not carried out have no place in the user's text.
    if (selection && failure && failure !== 'offline' && !isTour) {
      const toast = failure === 'timeout' ? TRANSCRIPTION_TIMEOUT_TOAST : GENERIC_FAILURE_TOAST
      return { tell: () => ctx.presenter.showToast(toast) }
    }

    const app = ctx.focusedApp.cached()
    const durationSeconds = secondsSince(clock, take.startedAt)
    const tone = nameStyle(styled, take)
    // The row of a styled text stands for its recording, unless that holds words which the text may lack.
    const uid = styled.uid || (incomplete && !failure ? `local-${randomUUID()}` : recording.uid)
    const stored = saveRow(take, { uid, text, tone, app, durationSeconds })
    if (!failure && !incomplete) void recording.replaceBy(stored)
    ctx.s.lastFeedbackTranscript = { raw, polished: text }
    ctx.s.feedbackUid = null

    if (isTour) {
      const keepForRestyle = () => {
        ctx.s.lastResult = {
          raw: restylable(take, text),
          screenContext,
          rowUid: uid,
          tone: styled.tone,
          pastedAt: null,
          restyles: 0,
        }
        ctx.tones.applyBackendTone(styled.tone)
      }
      return { tell: keepForRestyle, tourOutput: text }
    }
    if (failure === 'offline') {
      const isSafe = (await job.wait(stored)) || (await job.wait(recording.kept())) === 'saved'
      return {
        tell: () =>
          isSafe ? showSavedToHistory(ctx.presenter) : ctx.presenter.showToast(TAKE_NOT_SAVED_TOAST),
      }
    }

    const shownToneId = ctx.tones.toneId()
    const result = await job.wait(
      text
        ? system.pasteText({
            text,
            preserveClipboard: true,
            targetApp: app?.name,
            ...(selection && { resetFormatting: true }),
          })
        : system.removeSelection(),
    )
    stages.mark('systemPaste')
    const insertion = {
      source: 'dictation',
      result,
      charCount: text.length,
      toneValue: styled.tone || styleAtEntry,
      app,
    } as const
    const { paste_mode: pasteMode } = buildInsertionOutcomeAnalytics(result)
    const isCut = incomplete && (await job.wait(recording.kept())) === 'saved'
    return {
      tell() {
        report.captureTextInsertion(insertion)
        if (pasteMode === 'failed') {
          report.showPasteFailureToast(insertion)
          return
        }
        const pasted = { take, styled, uid, tone, app, result, pasteMode, isCut, durationSeconds }
        tellPasted(pasted)
        if (!failure) countStyleUse(styled, shownToneId)
        if (!failure && pasteMode === 'auto_paste') {
          askForRating(ctx.about.surface(), durationSeconds, stages.times.processTranscript ?? 0)
        }
        captureCompletion(pasted)
      },
    }
  }

  return { deliver }
}
