import { steadyNow } from '../../../shared/clock'
import type { Place } from '../../desktop/text/addon-types'
import type { FocusedApp, SystemPasteResult } from '../../ipc/schemas'
import { buildInsertionOutcomeAnalytics } from '../analytics/properties'
import { keepForCard } from '../controller/clipboard'
import type { DictationControllerContext } from '../controller/context'
import type { CreditsCare } from '../controller/credits-care'
import { buildHistoryMeta } from '../controller/history-meta'
import type { InsertionReport } from '../controller/insertion'
import type { Job } from '../controller/jobs'
import type { StyledText, TranscriptProcessor } from '../processing/processor'
import { findTone } from '../styles/find-tone'
import { buildUnverifiedPasteToastMessage } from '../texts/errors'
import {
  GENERIC_FAILURE_TOAST,
  SELECT_TEXT_SHORTCUT_TOAST,
  TRANSCRIPTION_TIMEOUT_TOAST,
} from '../texts/texts'

/** How long a pasted text can still be found and replaced. */
const REPLACE_WINDOW_MS = 30_000

type Source = 'style_override' | 'selected_text_polish'

/** A text that was given another style, and what it was before. */
interface Restyled {
  source: Source
  raw: string
  styled: StyledText
  screenContext: Promise<string> | null
  rowUid: string
  /** Null for the automatic style. */
  toneId: string | null
  previousTone: string
  app: FocusedApp | null
}

export type Restyle = ReturnType<typeof createRestyle>

/** Gives existing text another style: the last result, or what is selected in the app in front. */
export function createRestyle(
  ctx: DictationControllerContext,
  parts: { processor: TranscriptProcessor; report: InsertionReport; creditsCare: CreditsCare },
) {
  const { accountData, analytics, clock, db, host, system, widget } = ctx.deps
  const { processor, report, creditsCare } = parts

  function announce(source: Source, count: number, toneId: string | null, previousTone: string): void {
    analytics.capture('output_regenerated', {
      regeneration_count: count,
      surface: ctx.about.surface(),
      source,
      ...ctx.about.app(),
      ...ctx.about.styleChange(toneId ?? previousTone, previousTone),
    })
  }

  /** Without a style nothing is pasted, saved or counted: the user's text stays as it was. */
  function tellFailure({ failure }: StyledText, usage = accountData.get().usage): void {
    if (failure === 'refused') ctx.run('out-of-credits', creditsCare.showOutOfCreditsDialog({ usage }))
    else ctx.presenter.showToast(failure === 'timeout' ? TRANSCRIPTION_TIMEOUT_TOAST : GENERIC_FAILURE_TOAST)
  }

  async function offerFeedback(surface: string): Promise<void> {
    if (!(await widget.showFeedbackBanner(true))) return
    analytics.capture('prompt_shown', { prompt_type: 'transcription_feedback', surface, trigger: 'rewrite' })
  }

  /** Tells what became of the paste; true when the text reached the user. */
  function reportPaste(restyled: Restyled, result: SystemPasteResult | null): boolean {
    const { source, raw, styled, screenContext, rowUid, toneId, previousTone, app } = restyled
    const appliedTone = toneId ?? (styled.tone || previousTone)
    // The job of a polish is over by now.
    const surface = source === 'selected_text_polish' ? 'widget_bubble' : ctx.about.surface()
    const insertion = { source, result, charCount: styled.text.length, toneValue: appliedTone, app, surface }
    report.captureTextInsertion(insertion)
    const { paste_mode: pasteMode } = buildInsertionOutcomeAnalytics(result)
    if (pasteMode === 'failed') {
      report.showPasteFailureToast(insertion)
      return false
    }

    ctx.s.lastFeedbackTranscript = { raw, polished: styled.text }
    ctx.s.feedbackUid = null
    // What went wrong earlier is made good.
    ctx.presenter.clearOverlay()
    if (pasteMode === 'clipboard_only') {
      const shownTone = findTone(ctx.tones.options(), toneId ?? styled.tone)?.id ?? null
      const isSelected = source === 'selected_text_polish'
      ctx.waitingTexts.add({ text: styled.text, raw, screenContext, toneId: shownTone, rowUid, isSelected })
    } else if (pasteMode === 'auto_paste_unverified') {
      ctx.presenter.showToast(buildUnverifiedPasteToastMessage(system.platform))
    } else ctx.run('feedback-banner', offerFeedback(surface))

    if (toneId) void ctx.tones.bumpToneUsage(toneId)
    else ctx.tones.persistSelectionForFocusedApp(ctx.tones.defaultToneId())
    analytics.capture('style_applied', {
      usage_context: 'widget_override',
      action: toneId ? 'manual_override' : 'revert_to_auto',
      ...(source === 'selected_text_polish' && { source: 'selected_text' }),
      surface,
      outcome: 'applied',
      paste_mode: pasteMode,
      ...ctx.about.start(),
      ...ctx.about.style(appliedTone),
      ...ctx.about.styleChange(appliedTone, previousTone),
      ...ctx.about.app(app),
    })
    return true
  }

  const styleLabel = (toneId: string) => findTone(ctx.tones.options(), toneId)?.label ?? toneId

  async function restyleLastResult(job: Job, toneId: string | null): Promise<void> {
    const last = ctx.s.lastResult
    if (!last) return
    const { usage } = accountData.get()
    const tour = host.getTourState()
    const chosenIn = system.notePlace()
    const previousTone = last.tone || ctx.tones.toneId()
    const shownBefore = ctx.tones.toneId()
    announce('style_override', last.restyles + 1, toneId, previousTone)
    ctx.tones.setToneId(toneId ?? ctx.tones.defaultToneId())

    const styled = await job.wait(
      processor.processTranscript({
        kind: 'restyle',
        text: last.raw,
        toneId,
        rowUid: last.rowUid,
        mode: ctx.s.take?.mode ?? ctx.transcriptionMode(),
        screenContext: last.screenContext,
        tour,
      }),
    )
    // A take that began meanwhile has its own result and its own style.
    const isStillLast = () => ctx.s.lastResult === last
    if (styled.failure) {
      if (isStillLast()) ctx.tones.setToneId(shownBefore)
      job.end()
      return tellFailure(styled, usage)
    }

    const app = await job.wait(ctx.focusedApp.resolve())
    const addVariant = () => {
      if (!toneId) return
      const variant = db.appendToneVariant(
        last.rowUid,
        styleLabel(toneId),
        styled.text,
        app?.name ?? 'Unknown',
      )
      ctx.run('restyle-variant', variant)
    }
    const keep = (pastedAt: number | null, pastedIn: Place | null = null) => {
      if (!isStillLast()) return
      ctx.s.lastResult = { ...last, tone: styled.tone, pastedAt, pastedIn, restyles: last.restyles + 1 }
    }
    if (tour.active) {
      addVariant()
      keep(null)
      host.publishTourOutput(styled.text)
      return
    }

    const request = { text: styled.text, preserveClipboard: true, targetApp: app?.name }
    const place = last.pastedIn ?? (await job.wait(chosenIn))
    const hasMovedOn = await job.wait(system.hasMovedOn(place))
    const canReplace = last.pastedAt !== null && steadyNow() - last.pastedAt < REPLACE_WINDOW_MS
    const replaced = canReplace && !hasMovedOn ? await job.wait(system.pasteReplaceText(request)) : null
    const paste = () => (hasMovedOn ? keepForCard(styled.text) : system.pasteText(request))
    const result = replaced?.success ? replaced : await job.wait(paste())
    const pastedIn = result?.clipboardOnly ? null : await job.wait(system.notePlace())
    job.end()
    const restyled = { ...last, source: 'style_override', styled, toneId, previousTone, app } as const
    if (!reportPaste(restyled, result)) return
    addVariant()
    keep(result?.clipboardOnly ? null : steadyNow(), pastedIn)
  }

  async function savePolish({ raw, styled, rowUid, toneId, app }: Restyled): Promise<void> {
    const meta = buildHistoryMeta(ctx, app, 0)
    try {
      await db.saveNewTranscription(
        {
          uid: rowUid,
          cleanedTranscript: styled.text,
          originalTranscript: raw,
          tone: styled.tone || styleLabel(toneId ?? ctx.tones.defaultToneId()),
          appLabel: meta.appName,
          sourceType: 'selected_text',
          type: 'polish',
        },
        meta,
      )
    } catch (error) {
      analytics.captureException(error, { source: 'widget.selected_text_history_persist' })
    }
  }

  async function polish(job: Job, raw: string, sourceApp: FocusedApp | null, toneId: string): Promise<void> {
    const { usage } = accountData.get()
    const previousTone = ctx.tones.toneId()
    const selectedIn = system.notePlace()
    void ctx.focusedApp.refresh()
    const screenContext = system.captureScreenContext().catch(() => '')
    announce('selected_text_polish', 1, toneId, previousTone)
    ctx.tones.setToneId(toneId)
    const styled = await job.wait(
      processor.processTranscript({
        kind: 'polish',
        text: raw,
        toneId,
        mode: ctx.transcriptionMode(),
        screenContext,
        tour: host.getTourState(),
      }),
    )
    if (styled.failure) {
      job.end()
      return tellFailure(styled, usage)
    }
    const app = sourceApp ?? (await job.wait(ctx.focusedApp.resolve()))
    const rowUid = styled.uid || `selected-text-${clock.now()}`
    const restyled = {
      source: 'selected_text_polish',
      raw,
      styled,
      screenContext,
      rowUid,
      toneId,
      previousTone,
      app,
    } as const
    void savePolish(restyled)
    const place = await job.wait(selectedIn)
    const request = { text: styled.text, preserveClipboard: true, targetApp: app?.name }
    const result = await job.wait(system.pasteText(request, place ? { place, selected: raw } : undefined))
    // Only now may the widget speak again.
    job.end()
    reportPaste(restyled, result)
  }

  return {
    /** Puts the last result, in another style, where it was pasted. */
    applyToneOverrideAndReplace: (toneId: string | null): Promise<void> =>
      ctx.jobs.run('restyle', (job) => restyleLastResult(job, toneId)),

    /** Puts the selected text, in that style, in its own place. The widget keeps its idle look meanwhile. */
    async rewriteSelectedTextWithAppTone(
      selectedText: string,
      sourceApp: FocusedApp | null,
      toneId: string,
    ): Promise<void> {
      const raw = selectedText.trim()
      if (!raw) return ctx.presenter.showToast(SELECT_TEXT_SHORTCUT_TOAST)
      if (creditsCare.isOutOfCreditsForMode(ctx.transcriptionMode())) {
        // Credits may have been bought elsewhere: the next try goes by what there is by then.
        return void accountData.refresh(['usage'])
      }
      // The last choice wins: both texts would land, one behind the other.
      ctx.jobs.cancel('polish')
      await ctx.jobs.run('polish', (job) => polish(job, raw, sourceApp, toneId), { hidden: true })
    },
  }
}
