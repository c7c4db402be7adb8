import { buildInsertionOutcomeAnalytics } from '../analytics/properties'
import type { StyledText } from '../processing/processor'
import { GENERIC_FAILURE_TOAST, TAKE_NOT_SAVED_TOAST, TRANSCRIPTION_TIMEOUT_TOAST } from '../texts/texts'
import { createAfterPaste } from './after-paste'
import type { DictationControllerContext } from './context'
import type { InsertionReport } from './insertion'
import type { Job } from './jobs'
import { showSavedToHistory } from './notices'
import { type Ending, type HeardTake, type Output, restylable, secondsSince } from './stopped-take'
import { createTakeRow } from './take-row'

export type Delivery = ReturnType<typeof createDelivery>

/** Brings the finished text to where it belongs: the app in front, History, or the tour. */
export function createDelivery(ctx: DictationControllerContext, report: InsertionReport) {
  const { system } = ctx.deps
  const { nameStyle, saveRow } = createTakeRow(ctx)
  const afterPaste = createAfterPaste(ctx)

  async function paste(job: Job, output: Output, store: () => Promise<boolean>): Promise<Ending> {
    const { take, styled, app } = output
    const { selection, recording, incomplete, stages, styleAtEntry } = take
    const { text, failure } = styled
    const shownToneId = ctx.tones.toneId()
    const owner = ctx.userUid()
    // The words of a command belong to what was selected when they were begun, all others to the cursor at their end.
    const place = await job.wait(selection ? take.selectedIn : take.place)
    const destination = place ? { place, selected: selection || undefined } : undefined
    const request = {
      text,
      preserveClipboard: true,
      targetApp: app?.name,
      ...(selection && { resetFormatting: true }),
    }
    const pasting = text ? system.pasteText(request, destination) : system.removeSelection(destination)
    const result = await job.wait(pasting).finally(() => {
      // The recording keeps the words until then, unless somebody has deleted it. After a sign-out nothing of the user
      // may stay behind.
      if (failure !== 'offline' && ctx.userUid() === owner && !recording.isDeleted()) void store()
    })
    stages.mark('systemPaste')
    const insertion = {
      source: 'dictation',
      result,
      charCount: text.length,
      toneValue: styled.tone || styleAtEntry,
      app,
      surface: ctx.about.surface(take),
    } as const
    const { paste_mode: pasteMode } = buildInsertionOutcomeAnalytics(result)
    const cut = incomplete ? await job.wait(recording.kept()) : null
    return {
      tell() {
        report.captureTextInsertion(insertion)
        if (pasteMode === 'failed') {
          report.showPasteFailureToast(insertion)
          return
        }
        afterPaste({ ...output, result, pasteMode, cut, shownToneId })
      },
    }
  }

  async function deliver(job: Job, take: HeardTake, styled: StyledText): Promise<Ending> {
    const { raw, selection, recording, incomplete, tour, screenContext } = take
    const { text, failure } = styled

    // The words of a command that was not carried out have no place in the user's text, nor in that of the tour.
    if (selection && failure && (failure !== 'offline' || tour.active)) {
      const toast = failure === 'timeout' ? TRANSCRIPTION_TIMEOUT_TOAST : GENERIC_FAILURE_TOAST
      return { tell: () => ctx.presenter.showToast(toast) }
    }

    const app = take.app()
    const durationSeconds = secondsSince(take.startedAt)
    const tone = nameStyle(styled, take)
    const uid = failure ? recording.uid : styled.uid
    const output: Output = { take, styled, uid, tone, app, durationSeconds }
    const store = () => {
      const stored = saveRow(output)
      if (!failure && !incomplete) void recording.replaceBy(stored)
      return stored
    }
    ctx.s.lastFeedbackTranscript = { raw, polished: text }
    ctx.s.feedbackUid = null

    if (tour.active) {
      void store()
      const keepForRestyle = () => {
        ctx.s.lastResult = {
          raw: restylable(take, text),
          screenContext,
          uid,
          tone: styled.tone,
          restyles: 0,
        }
        ctx.tones.applyBackendTone(styled.tone)
      }
      return { tell: keepForRestyle, tourOutput: text }
    }
    if (failure === 'offline') {
      const isSafe = (await job.wait(store())) || (await job.wait(recording.kept())) === 'saved'
      if (isSafe) return { tell: () => showSavedToHistory(ctx.presenter) }
      if (selection) return { tell: () => ctx.presenter.showToast(TAKE_NOT_SAVED_TOAST) }
      // Nothing keeps the words, on a full disk: they are better as they were spoken than gone.
    }

    return paste(job, output, store)
  }

  return { deliver }
}
