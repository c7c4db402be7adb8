// What the entries of the history page ask for, and how the page says what became of it.

import type { AnalyticsProperties } from '../../../shared/analytics/shared-properties'
import { toUserMessage } from '../../api/errors'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import type { SpeechHistoryItem } from '../../history/item'
import { OFFLINE_REPROCESS_MESSAGE } from '../../history/reprocess'
import type { TranscriptProcessResult } from '../../history/restyle'

interface HistoryActionDeps {
  deleteTakes(uids: string[]): Promise<boolean>
  reprocess(item: SpeechHistoryItem, toneId: string): Promise<TranscriptProcessResult>
  retry(item: SpeechHistoryItem): Promise<TranscriptProcessResult>
  capture(event: string, properties: AnalyticsProperties): void
  /** A style could not be applied for want of a connection. */
  onOffline(): void
}

/** Where the formatted text finds no way to the clipboard, the text goes as it is. */
async function writeClipboard(text: string): Promise<void> {
  try {
    const { markdownToRichClipboard } = await import('./rich-clipboard')
    await window.conveyor.app.writeRichClipboard(markdownToRichClipboard(text))
  } catch {
    await navigator.clipboard.writeText(text)
  }
}

export function createHistoryActions(deps: HistoryActionDeps) {
  function note(action: string, item: SpeechHistoryItem, result?: TranscriptProcessResult): void {
    deps.capture('history_item_acted_on', {
      action,
      feature: 'history',
      source: 'history',
      item_uid: item.uid,
      history_type: item.type ?? 'refinement',
      input_source: result && item.sourceType,
      tone_label: result ? result.toneLabel : (item.toneLabel ?? item.tone ?? undefined),
      app_label: item.appName || undefined,
    })
  }

  return {
    async onCopy(item: SpeechHistoryItem, text: string): Promise<void> {
      try {
        await writeClipboard(text)
        note('copied', item)
        showSuccessToast('Copied to clipboard')
      } catch {
        showErrorToast("Couldn't copy that. Please try again.")
      }
    },

    async onDelete(item: SpeechHistoryItem): Promise<void> {
      const isDeleted = await deps.deleteTakes([item.uid]).catch(() => false)
      if (!isDeleted) return showErrorToast("Couldn't delete that. Please try again.")
      note('deleted', item)
      showSuccessToast('Deleted')
    },

    async onReprocess(item: SpeechHistoryItem, toneId: string): Promise<void> {
      try {
        const result = await deps.reprocess(item, toneId)
        note('reprocessed', item, result)
        showSuccessToast(`Rewritten in ${result.toneLabel}`)
      } catch (error) {
        const message = toUserMessage(error, "Couldn't apply that style. Please try again.")
        if (message === OFFLINE_REPROCESS_MESSAGE) deps.onOffline()
        else showErrorToast(message)
      }
    },

    async onRetry(item: SpeechHistoryItem): Promise<void> {
      try {
        note('retried', item, await deps.retry(item))
        showSuccessToast('Recovered from your saved audio')
      } catch (error) {
        showErrorToast(toUserMessage(error, "Couldn't recover this transcription. Please try again."))
      }
    },
  }
}
