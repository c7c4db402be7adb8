/*
 * Joins the watch over a pasted text to the two places where a correction can be offered. The
 * watch reads the text around the paste and hands an edit to report, which passes it either to the
 * suggester, whose cards appear on the widget, or to the main window's page. A tapped card comes
 * back through handleAction, which creates the entry in the backend.
 */
import { randomUUID } from 'node:crypto'
import type { BackendPort } from '../../shared/backend/request'
import type { RuntimeClock } from '../../shared/clock'
import { createDictionaryEntry, dictionaryKeys, fetchDictionaryList } from '../../shared/dictionary/entries'
import type { TextAroundRangeRequest, TextAroundRangeResult } from '../desktop/text/addon-types'
import type { PasteEdit } from '../ipc/notifications'
import type { WidgetActionCardInput } from '../ipc/schemas'
import type { MainWindow } from '../shell/window/main-window'
import { createDictionaryCorrectionSuggester } from './suggester'
import { createPasteCorrectionWatch } from './watch'

interface CorrectionDeps {
  readTextAroundRange(request: TextAroundRangeRequest): Promise<TextAroundRangeResult>
  mainWindow: Pick<MainWindow, 'get' | 'send' | 'wakeRendererForDictation'>
  isRuntimeActive(): boolean
  showCard(card: WidgetActionCardInput): void
  showToast(message: string): void
  capture(event: string, properties: Record<string, unknown>): void
  invalidateQueries(queryKeys: unknown[]): void
  backend: BackendPort
  clock: RuntimeClock
}

/** Learns from what people put right in a text after it was pasted. */
export function createDictionaryCorrections(deps: CorrectionDeps) {
  const { mainWindow, backend } = deps
  const suggester = createDictionaryCorrectionSuggester({
    listEntryWords: async () => (await fetchDictionaryList(backend.apiFetch)).map(({ from }) => from),
    createEntry: ({ from, to }) => createDictionaryEntry(backend.apiFetch, from, to),
    showCard: deps.showCard,
    showToast: deps.showToast,
    capture: deps.capture,
    // Runs only after the backend has accepted the entry, so that queries over the dictionary are
    // fetched again with it.
    onEntryCreated: () => deps.invalidateQueries([dictionaryKeys.all]),
    newId: randomUUID,
    clock: deps.clock,
  })

  /** The corrections are offered where the user is: on the widget, or in the window in front. */
  function report(edit: PasteEdit): void {
    // A missing window counts as not in front, so an active runtime still offers the edit on a
    // card.
    const isWindowInFront = mainWindow.get()?.isFocused() ?? false
    if (deps.isRuntimeActive() && !isWindowInFront) {
      void suggester.handleEdit(edit.original, edit.edited)
      return
    }
    // With no window this point is reached only while the runtime is inactive, and the edit is
    // then dropped.
    if (!mainWindow.get()) return
    mainWindow.wakeRendererForDictation()
    mainWindow.send('dictionary-correction:paste-edited', edit)
  }

  const watch = createPasteCorrectionWatch({
    readTextAroundRange: deps.readTextAroundRange,
    onEdit: report,
    clock: deps.clock,
  })

  return {
    ...watch,
    /** To be called when a session ends: nothing of its user is asked of the next one. */
    forgetUser(): void {
      // The watch is abandoned, not finalized, because finalizing would report the pending edit.
      // The suggester then also drops an edit whose word list is still loading.
      watch.abandonPasteCorrectionWatch()
      suggester.forget()
    },
    notifyOwnWindowPaste: (text: string): void =>
      void mainWindow.send('dictionary-correction:own-window-paste', { text }),
    handleAction: suggester.handleAction,
  }
}

export type DictionaryCorrections = ReturnType<typeof createDictionaryCorrections>
