// What the entries of a page ask for, and how the page says what became of it.

import { useEffect, useRef, useState } from 'react'
import type { AnalyticsProperties } from '../../shared/analytics/shared-properties'
import { useAnalytics } from '../analytics/use-analytics'
import { toUserMessage } from '../api/errors'
import { showErrorToast, showSuccessToast } from '../components/ui/toasts'
import { useDeleteLocalSpeechHistory, useUidsBeingDeleted } from './delete'
import type { SpeechHistoryItem } from './item'
import { OFFLINE_REPROCESS_MESSAGE, useHistoryToneReprocessor } from './reprocess'
import type { TranscriptProcessResult } from './restyle'

/** What differs between the pages that show takes. */
export interface HistorySurface {
  /** The name of the page, and of the takes on it, in the analytics. */
  source: string
  typeOf(item: SpeechHistoryItem): string
  writeClipboard(text: string): Promise<unknown>
}

/**
 * Everything the actions touch comes in here, so they can run without React.
 */
interface HistoryActionDeps extends HistorySurface {
  /**
   * Resolves to false, or rejects, when the takes could not be deleted.
   */
  deleteTakes(uids: string[]): Promise<boolean>
  reprocess(item: SpeechHistoryItem, toneId: string): Promise<TranscriptProcessResult>
  retry(item: SpeechHistoryItem): Promise<TranscriptProcessResult>
  capture(event: string, properties: AnalyticsProperties): void
  /** Called when a style could not be applied, because there is no connection. */
  onOffline(): void
}

/**
 * When the work itself fails, the action shows a message instead of rejecting, so entries needn't
 * catch anything. Analytics and the success toast follow only after the work has succeeded.
 */
export function createHistoryActions(deps: HistoryActionDeps) {
  // A result is given when the text was made anew: then its tone is reported, along with the
  // item's source. Otherwise input_source stays undefined and the tone is the item's toneLabel,
  // else its tone. An empty app name is left out as undefined.
  function note(action: string, item: SpeechHistoryItem, result?: TranscriptProcessResult): void {
    deps.capture('history_item_acted_on', {
      action,
      feature: 'history',
      source: deps.source,
      item_uid: item.uid,
      history_type: deps.typeOf(item),
      input_source: result && item.sourceType,
      tone_label: result ? result.toneLabel : (item.toneLabel ?? item.tone ?? undefined),
      app_label: item.appName || undefined,
    })
  }

  return {
    async onCopy(item: SpeechHistoryItem, text: string): Promise<void> {
      try {
        await deps.writeClipboard(text)
      } catch {
        return showErrorToast("Couldn't copy that. Please try again.")
      }
      note('copied', item)
      showSuccessToast('Copied to clipboard')
    },

    async onDelete(item: SpeechHistoryItem): Promise<void> {
      // Turns a rejection into false, so both ways of failing end in the same toast.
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
        // The missing connection is told by comparing the message, so the reprocessor must throw
        // exactly this text and toUserMessage must pass it through. It opens the offline note in
        // place of a toast.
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

/** Gives the same functions for the life of the page, so that entries are drawn anew only when they change. */
export function useHistoryActions(surface: HistorySurface) {
  const [isOffline, setOffline] = useState(false)
  const { capture } = useAnalytics()
  const { mutateAsync: deleteTakes } = useDeleteLocalSpeechHistory()
  const { reprocessHistoryItem, retryRescueHistoryItem, reprocessingUids, toneOptions } =
    useHistoryToneReprocessor()
  // Holds the newest functions of the reprocessor, for actions that are created only once.
  const latest = useRef({ reprocess: reprocessHistoryItem, retry: retryRescueHistoryItem })
  // Without a dependency list this runs after every render, so a click calls the functions of the
  // last one.
  useEffect(() => {
    latest.current = { reprocess: reprocessHistoryItem, retry: retryRescueHistoryItem }
  })
  // The initializer runs once, which gives the actions their lasting identity. The surface,
  // capture and deleteTakes are therefore those of the first render, and later ones are not picked
  // up. Only reprocess and retry are looked up at each call.
  const [actions] = useState(() =>
    createHistoryActions({
      ...surface,
      capture,
      deleteTakes,
      reprocess: (...args) => latest.current.reprocess(...args),
      retry: (item) => latest.current.retry(item),
      onOffline: () => setOffline(true),
    }),
  )
  return {
    forEntries: { ...actions, toneOptions },
    /** The takes that are being worked on. */
    reprocessingUids,
    deletingUids: useUidsBeingDeleted(),
    offlineNote: { open: isOffline, onClose: () => setOffline(false) },
  }
}
