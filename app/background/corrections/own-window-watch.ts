import { IDLE_SETTLE_MS, WATCH_MAX_AGE_MS } from '../../../shared/dictionary/watch-limits'

type TextField = HTMLTextAreaElement | HTMLInputElement

export const isTextField = (element: Element | null): element is TextField =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && ['text', 'search'].includes(element.type))

/** Where the text stands: before the caret, else where it was last. */
function findInserted(field: TextField, text: string): number {
  const caret = field.selectionEnd ?? field.value.length
  const beforeCaret = caret - text.length
  if (beforeCaret >= 0 && field.value.startsWith(text, beforeCaret)) return beforeCaret
  return field.value.lastIndexOf(text)
}

/**
 * Looks after a text that was put into the focused field of this window, and reports once what became of it. Gives
 * the way to stop without a report.
 */
export function startOwnWindowPasteWatch(
  text: string,
  report: (original: string, edited: string) => void,
): () => void {
  const field = document.activeElement
  const at = text && isTextField(field) ? findInserted(field, text) : -1
  if (at === -1 || !isTextField(field)) return () => {}
  const before = field.value.slice(0, at)
  const after = field.value.slice(at + text.length)
  let lastObserved = text
  let idle: ReturnType<typeof setTimeout> | undefined

  function locate(value: string): string | null {
    if (value.length < before.length + after.length) return null
    if (!value.startsWith(before) || !value.endsWith(after)) return null
    return value.slice(before.length, value.length - after.length)
  }

  const listeners = new AbortController()
  function stop(): void {
    listeners.abort()
    clearTimeout(idle)
    clearTimeout(age)
  }
  function finalize(): void {
    stop()
    if (lastObserved !== text) report(text, lastObserved)
  }
  function onInput(): void {
    const block = locate((field as TextField).value)
    if (!block?.trim()) return finalize()
    lastObserved = block
    clearTimeout(idle)
    idle = setTimeout(() => lastObserved !== text && finalize(), IDLE_SETTLE_MS)
  }

  const age = setTimeout(finalize, WATCH_MAX_AGE_MS)
  field.addEventListener('input', onInput, listeners)
  field.addEventListener('blur', finalize, listeners)
  return stop
}
