import { createRuntimeClock } from '../../../shared/clock'
import type { FieldLook } from '../../../shared/dictionary/tracker'
import { createEditWatch } from '../../../shared/dictionary/watch'

type TextField = HTMLTextAreaElement | HTMLInputElement

const isTextField = (element: Element | null): element is TextField =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && ['text', 'search'].includes(element.type))

/** Finds where the text was put: it ends at the caret, or else it is the last one of its kind. */
function findInserted(field: TextField, text: string): number {
  const caret = field.selectionEnd ?? field.value.length
  const beforeCaret = caret - text.length
  if (beforeCaret >= 0 && field.value.startsWith(text, beforeCaret)) return beforeCaret
  return field.value.lastIndexOf(text)
}

function lookAt(field: TextField): FieldLook {
  if (!document.hasFocus()) return 'behind'
  const caret = document.activeElement === field ? (field.selectionEnd ?? undefined) : undefined
  return { text: field.value, start: 0, reachedEnd: true, caret }
}

/**
 * Watches a text that was put into the focused field of this window, and reports what its user puts right in it. Gives
 * the way to stop without a report.
 */
export function startOwnWindowPasteWatch(
  text: string,
  report: (original: string, edited: string) => void,
): () => void {
  const field = document.activeElement
  const location = text && isTextField(field) ? findInserted(field, text) : -1
  if (location === -1 || !isTextField(field)) return () => {}
  const watch = createEditWatch(createRuntimeClock(), report)
  watch.start({ text, range: { location, length: text.length }, look: async () => lookAt(field) })
  return watch.abandon
}
