import type { FocusedApp, SystemPasteResult } from '../../ipc/schemas'
import { buildInsertionOutcomeAnalytics } from '../analytics/properties'
import { isPastePermissionError } from '../texts/errors'
import { INSERT_FAILED_FALLBACK_TOAST, INSERT_FAILED_TOAST } from '../texts/texts'
import type { DictationControllerContext } from './context'

interface Insertion {
  source: 'dictation' | 'style_override' | 'selected_text_polish' | 'native_widget'
  /** Missing when the paste gave no answer at all. */
  result: SystemPasteResult | null
  charCount?: number
  toneValue?: string | null
  app?: FocusedApp | null
  surface?: string
}

/** What became of a paste, for the user and for analytics. */
export function createInsertionReport(ctx: DictationControllerContext) {
  const { analytics } = ctx.deps

  return {
    captureTextInsertion({ source, result, charCount, toneValue, app, surface }: Insertion): void {
      analytics.capture('output_inserted', {
        surface: surface ?? ctx.about.surface(),
        insertion_source: source,
        ...buildInsertionOutcomeAnalytics(result),
        char_count: charCount,
        ...ctx.about.app(app),
        ...(toneValue && ctx.about.style(toneValue)),
      })
    },

    showPasteFailureToast({ result, charCount, surface, app }: Insertion): void {
      const error = result?.error?.trim()
      analytics.capture('output_discarded', {
        discard_reason: isPastePermissionError(error) ? 'insert_permission_denied' : 'insert_failed',
        error: error || 'Failed to paste text.',
        surface: surface ?? ctx.about.surface(),
        char_count: charCount,
        ...ctx.about.app(app),
      })
      ctx.presenter.showToast(result ? error || INSERT_FAILED_FALLBACK_TOAST : INSERT_FAILED_TOAST)
    },
  }
}
export type InsertionReport = ReturnType<typeof createInsertionReport>
