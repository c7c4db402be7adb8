/*
 * Turns the widget's commands other than recording into calls on the rest of the runtime. `handle`
 * looks the action up in a table, whose entries read the loosely typed fields through `text` and
 * `textList`; an entry that can't do without a field drops the command when it is missing. Longer
 * work such as restyling goes to `ctx.run` under a name and is not awaited, so a handler returns
 * before it has ended. A tone takes the longest way: it may rewrite the last result, the selected
 * text or the texts on the ready card, or merely become the current one.
 */
import { getDefaultSttPreference, resolveUserSttPreference } from '../../../shared/account/access'
import { billingMode } from '../../../shared/credits/balance'
import type { DictationControllerContext } from '../controller/context'
import type { CreditsCare } from '../controller/credits-care'
import type { InsertionReport } from '../controller/insertion'
import type { RecordingTrigger } from '../controller/take'
import type { Feedback } from '../feedback/feedback'
import type { WidgetCommand } from '../ports'
import { chargeFor, type TranscriptProcessor } from '../processing/processor'
import type { Restyle } from '../restyle/restyle'
import { findTone } from '../styles/find-tone'
import { buildManualPasteToastMessage, isPastePermissionError } from '../texts/errors'
import {
  FEEDBACK_THANKS_TOAST,
  FINISH_BEFORE_SWITCHING_TOAST,
  PRO_NEEDS_CREDITS_FALLBACK_TOAST,
  SELECT_TEXT_STYLE_TOAST,
  STYLE_FAILED_FOOTER,
  STYLE_REFUSED_FOOTER,
} from '../texts/texts'

// A command's fields come from another program: of the wrong type they count as missing.
const text = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')
/**
 * Entries that aren't strings are dropped and the others stay as they are, untrimmed: `['late',
 * 3]` gives `['late']`, and anything but an array gives an empty list.
 */
const textList = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []

/**
 * What a handler returns is ignored, which is why the table may use short forms such as
 * `text(toneId) && setTone(...)`.
 */
type Handler = (command: WidgetCommand, trigger: RecordingTrigger) => void

/** Everything that a gesture on the widget can ask for besides recording. */
export function createWidgetCommands(
  ctx: DictationControllerContext,
  parts: {
    processor: TranscriptProcessor
    restyle: Restyle
    feedback: Feedback
    report: InsertionReport
    creditsCare: CreditsCare
    /** A take is live, or something is being processed. */
    isSessionActive(): boolean
  },
) {
  const { accountData, analytics, db, page, mode, system } = ctx.deps
  const { creditsCare, feedback, processor, report, restyle } = parts

  function selectTone(toneId: string): void {
    ctx.tones.setToneId(toneId)
    ctx.tones.persistSelectionForFocusedApp(toneId)
  }

  async function polishSelection(toneId: string): Promise<void> {
    // A copy can succeed and still bring only blanks; that counts as no selection. The text itself
    // is passed on untrimmed.
    const { success, text: selected, packageId = null, appName, error } = await system.copySelection()
    if (success && selected?.trim()) {
      // A name or a package id is enough to tell the app: with the id alone the name becomes an
      // empty string, with neither the app is null.
      const app = appName || packageId ? { name: appName ?? '', packageId, platform: system.platform } : null
      const sourceApp = app && { ...app, windowTitle: null, url: null }
      return restyle.rewriteSelectedTextWithAppTone(selected, sourceApp, toneId)
    }
    // Only a missing paste permission is shown in its own words. Any other failure, like an empty
    // selection, ends in the hint to select some text.
    ctx.presenter.showToast(error && isPastePermissionError(error) ? error : SELECT_TEXT_STYLE_TOAST)
  }

  /**
   * A practice text of the tour has no place in the user's programs, least of all over what is selected there, nor in a
   * tour that still waits for its first text.
   */
  function isLastResultAtHand(): boolean {
    const { active, additionalInstructions } = page.getTourState()
    return ctx.s.lastResult !== null && active && additionalInstructions === null
  }

  // The order of the cases matters: a last result at hand is restyled first, but only while the
  // widget is idle. Otherwise a command from the native widget is about the selected text, and one
  // from elsewhere just selects the tone.
  function setTone(toneId: string, trigger: RecordingTrigger): void {
    if (isLastResultAtHand() && ctx.presenter.phase() === 'idle') {
      ctx.run('set-tone', restyle.applyToneOverrideAndReplace(toneId))
    } else if (trigger === 'native_widget') ctx.run('set-tone.selection', polishSelection(toneId))
    else selectTone(toneId)
  }

  /** The texts on the ready card get another style, each for itself, and so does the clipboard. */
  async function restyleWaitingTexts(toneId: string): Promise<void> {
    const { texts, isOver } = ctx.waitingTexts.beginChange()
    // Comes before the tone is selected, so a command that finds no waiting texts leaves the
    // current tone alone.
    if (texts.length === 0) return
    // Must be read before `selectTone`, or the analytics below would compare the new tone with
    // itself.
    const previousTone = ctx.tones.toneId()
    selectTone(toneId)

    // Mode and tour are read once, before the wait, so that all jobs of this change run under the
    // same conditions.
    const mode = ctx.transcriptionMode()
    const tour = page.getTourState()
    const jobs = texts.map(
      ({ raw, uid, app, screenContext }) =>
        ({ kind: 'restyle', text: raw, toneId, uid, mode, app, screenContext, tour }) as const,
    )
    // The answers keep the order of the jobs, so one index fits `texts`, `jobs` and `answers`
    // alike. A failed job is expected to answer with `failure`; a rejected promise would end the
    // function here, before anything is charged.
    const answers = await Promise.all(jobs.map(processor.processTranscriptCloud))
    // Charging comes before the checks below: of three jobs with one failure, two are charged
    // although the card keeps its old texts.
    for (const job of jobs.filter((_, index) => answers[index]!.failure === null)) {
      creditsCare.charge(chargeFor(job))
    }
    // The wait may have outlasted this change. From here on its answers must touch neither the
    // card nor the history.
    if (isOver()) return

    const failed = answers.find(({ failure }) => failure !== null)
    analytics.capture('style_applied', {
      usage_context: 'paste_dialog',
      surface: 'paste_dialog',
      outcome: failed ? 'failed' : 'applied',
      ...ctx.about.style(toneId),
      ...ctx.about.styleChange(toneId, previousTone),
      ...ctx.about.app(),
    })
    // All or nothing: one failure leaves every text on the card as it was, and the first one found
    // picks the footer.
    if (failed) {
      const footer = failed.failure === 'refused' ? STYLE_REFUSED_FOOTER : STYLE_FAILED_FOOTER
      return ctx.waitingTexts.notChanged(footer)
    }
    const styled = texts.map((text, index) => ({ ...text, text: answers[index]!.text, toneId }))
    ctx.waitingTexts.changed(styled)
    // The early return for an empty list guarantees a last element. Feedback given from now on is
    // about that text in its new style.
    const { raw, text: polished } = styled.at(-1)!
    ctx.s.lastFeedbackTranscript = { raw, polished }
    ctx.s.feedbackUid = null
    // A tone that is no longer among the options is recorded by its id.
    const label = findTone(ctx.tones.options(), toneId)?.label ?? toneId
    for (const { uid, text, app } of styled) {
      ctx.run('restyle-variant', db.appendToneVariant(uid, label, text, app?.name || 'Unknown'))
    }
  }

  /** The tooltip of the selection bubble may ask to turn it off on the way to its settings. */
  async function openSettings(section: string, tooltipAnswer: string): Promise<void> {
    const turnsOff = tooltipAnswer === 'false'
    // Awaited so that the setting is off before the page opens; if that fails, the page opens all
    // the same.
    if (turnsOff) await system.disableWidgetInteractionMode().catch(() => {})
    if (section === 'widget') {
      page.navigate('settings', {
        settingsSection: 'widget',
        ...(turnsOff && { settingsHighlight: 'selection-interaction' }),
      })
    } else if (section === 'history' || section === 'account') page.navigate(section)
  }

  // Leaving pro needs no credits, so that way is checked before the usage. The way into pro ends
  // in a toast when the cloud can't be used.
  function toggleMode(): void {
    if (parts.isSessionActive()) return ctx.presenter.showToast(FINISH_BEFORE_SWITCHING_TOAST)
    if (billingMode(mode.getMode()) === 'pro') return mode.persistPreference('macos-speech')
    const { usage, account } = accountData.get()
    if (!usage.canUseCloud) {
      return ctx.presenter.showToast(usage.cloudBlockedMessage ?? PRO_NEEDS_CREDITS_FALLBACK_TOAST)
    }
    // A stored 'soniox' is kept. Any other stored mode, or none, gives way to the default
    // preference.
    const stored = resolveUserSttPreference(account?.sttModel)?.mode
    mode.persistPreference(stored === 'soniox' ? stored : getDefaultSttPreference().mode)
  }

  function answerPrompt(prompt: 'csat' | 'nps', score: unknown, comment: unknown): void {
    if (typeof score !== 'number') return
    ctx.run(`${prompt}-feedback`, feedback.submitRatingPrompt(prompt, score, text(comment)))
    // Only an answer to 'nps' goes on to the main window and the free credits.
    if (prompt === 'csat') return
    page.showMainWindow()
    page.openFreeCredits()
  }

  function dismissPrompt(prompt: 'csat' | 'nps', answered: boolean): void {
    analytics.capture('prompt_dismissed', { prompt_type: prompt, answered })
    // An answered prompt was submitted by its own command, so closing it is only counted; an
    // unanswered one is also reported as dismissed.
    if (!answered) ctx.run(`${prompt}-dismissed`, feedback.dismissRatingPrompt(prompt))
  }

  const handlers: Record<string, Handler> = {
    'set-tone': ({ toneId }, trigger) => text(toneId) && setTone(text(toneId), trigger),
    'set-tone-from-package': ({ packageId }) =>
      text(packageId) && ctx.tones.selectFromPackage(text(packageId)),
    'paste-tone-change': ({ toneId }) =>
      text(toneId) && ctx.run('paste-tone-change', restyleWaitingTexts(text(toneId))),
    'card-closed': ({ text: closed }) => ctx.waitingTexts.cardClosed(text(closed)),
    'widget-analytics': ({ analyticsEvent, analyticsProps }) =>
      text(analyticsEvent) && analytics.capture(text(analyticsEvent), { ...(analyticsProps as object) }),
    'polish-billed': ({ billedText }) =>
      text(billedText) &&
      creditsCare.charge({ rawTranscript: text(billedText), mode: null, billing: 'post_processing' }),
    'paste-result': ({ success, clipboardOnly, verified, error }) => {
      // Built anew from strict comparisons: a `success` of 'true' as a string counts as failed,
      // and `verified` is present only when it is exactly false.
      const result = {
        success: success === true,
        clipboardOnly: clipboardOnly === true,
        ...(verified === false && { verified }),
        ...(text(error) && { error: text(error) }),
      }
      report.captureTextInsertion({ source: 'native_widget', surface: 'widget_bubble', result })
      // A text that got no further than the clipboard still has to be pasted by hand, so it gets
      // the same toast as a failure, even with `success` set.
      if (!result.success || result.clipboardOnly) {
        ctx.presenter.showToast(buildManualPasteToastMessage(result.error, system.platform))
      } else ctx.presenter.clearOverlay()
    },
    'open-settings': ({ section, bubbleWidgtTooltip }) => {
      const answer = text(bubbleWidgtTooltip)
      ctx.run('open-settings.navigate', openSettings(text(section), answer))
      // The page opens whatever the tooltip said, but only a clear yes or no is stored for the
      // user.
      if (answer !== 'true' && answer !== 'false') return
      ctx.run('open-settings.update-user', accountData.updateUser({ bubbleWidgtTooltip: answer }))
    },
    'open-styles': () => page.navigate('styles'),
    'open-settings-overview': () => page.navigate('settings'),
    'open-dictionary': () => page.navigate('dictionary'),
    'toggle-mode': toggleMode,
    'transcription-feedback': ({ isAccurate, issues, comment, feedbackSurface }) => {
      if (typeof isAccurate !== 'boolean') return
      const reasons = textList(issues)
      feedback.submitTranscriptionFeedback(isAccurate, reasons, text(comment), text(feedbackSurface))
      // The feedback is submitted in either case. A negative one without reasons gets no thanks,
      // even if it has a comment.
      if (isAccurate || reasons.length > 0) ctx.presenter.showToast(FEEDBACK_THANKS_TOAST)
    },
    'csat-feedback': ({ rating, comment }) => answerPrompt('csat', rating, comment),
    'nps-feedback': ({ score, comment }) => answerPrompt('nps', score, comment),
    'csat-dismissed': ({ answered }) => dismissPrompt('csat', answered === true),
    'nps-dismissed': ({ answered }) => dismissPrompt('nps', answered === true),
  }

  return {
    /** Anything else, such as the buttons of the main window's own cards, is not for the runtime. */
    handle(command: WidgetCommand, trigger: RecordingTrigger): void {
      // The check for own keys keeps out inherited names: an action called 'toString' would
      // otherwise find a function on the prototype and call it.
      if (Object.hasOwn(handlers, command.action)) handlers[command.action]?.(command, trigger)
    },
  }
}
