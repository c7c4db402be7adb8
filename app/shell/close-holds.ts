/*
 * Gathers the reasons why the main window must stay alive while it is hidden, and reports them to
 * the core through the conveyor bridge. Focus changes, typing, mutations, the tour store and the
 * body's children each trigger the same full reading, so the hook keeps no state but the last list
 * it sent. The check for text in a dialog uses the same test of a field's content, but looks at
 * the fields of open dialogs, focused or not.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { MainWindowCloseHold } from '../../main/ipc/schemas'
import { MODAL_DIALOG_SELECTOR } from '../components/ui/modal-dialogs'
import { useTourStore } from '../tour/store'

function holdsText(element: Element | null): boolean {
  if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) {
    // Blank space counts as no text, and so does a field that nobody can type in.
    return !element.readOnly && !element.disabled && element.value.trim() !== ''
  }
  return (
    element instanceof HTMLElement && element.isContentEditable && (element.textContent ?? '').trim() !== ''
  )
}

const isEditingText = (): boolean => holdsText(document.activeElement)

/** Whether a dialog holds words that may not have been saved. */
export const isTextInDialog = (): boolean =>
  [...document.querySelectorAll(`${MODAL_DIALOG_SELECTOR} :is(input, textarea, [contenteditable])`)].some(
    holdsText,
  )

function currentHolds(cache: QueryClient): MainWindowCloseHold[] {
  const holds: Partial<Record<MainWindowCloseHold, boolean>> = {
    tour: useTourStore.get().isActive,
    'pending-write': cache.isMutating() > 0,
    dialog: document.querySelector(MODAL_DIALOG_SELECTOR) !== null,
    editing: isEditingText(),
  }
  // The keys come in the order written above, so equal reasons always join to the same text, such
  // as "tour,dialog".
  return (Object.keys(holds) as MainWindowCloseHold[]).filter((hold) => holds[hold])
}

/** Tells the core the reasons why it must not take down this window while it is hidden. */
export function useWindowCloseHolds(): void {
  const cache = useQueryClient()

  useEffect(() => {
    let sent: string | null = null
    const update = () => {
      const holds = currentHolds(cache)
      const key = holds.join()
      // Typing calls this for each letter, and only a changed list goes out. The null at the start
      // differs from any joined list, so the first reading is sent even when it is empty.
      if (key === sent) return
      sent = key
      void window.conveyor.window.setCloseHolds(holds).catch(() => {})
    }
    update()

    const events = ['focusin', 'focusout', 'input'] as const
    for (const event of events) document.addEventListener(event, update)
    const unsubscribe = cache.getMutationCache().subscribe(update)
    const unsubscribeTour = useTourStore.subscribe(update)
    // Dialogs open and close as direct children of the body.
    const bodyWatch = new MutationObserver(update)
    bodyWatch.observe(document.body, { childList: true })
    return () => {
      for (const event of events) document.removeEventListener(event, update)
      unsubscribe()
      unsubscribeTour()
      bodyWatch.disconnect()
    }
  }, [cache])
}
