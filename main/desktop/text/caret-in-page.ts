// What stands beside the caret in the application's own main window, which is asked through its page.

import type { AppWindow } from '../../../platform'
import type { Ends } from '../../../shared/text/spacing'

const NEIGHBOURS_OF_CARET = `(() => {
  const element = document.activeElement
  if (!element) return null
  if (['INPUT', 'TEXTAREA'].includes(element.tagName)) {
    const { value, selectionStart, selectionEnd } = element
    return selectionStart === selectionEnd ? [value.slice(0, selectionStart).slice(-100), value.slice(selectionStart).slice(0, 2)] : ['', '']
  }
  if (!element.isContentEditable && element.getAttribute('role') !== 'textbox') return null
  const selection = getSelection()
  if (!selection.isCollapsed || !selection.anchorNode) return ['', '']
  const { anchorNode, anchorOffset } = selection
  return ['backward', 'forward'].map((direction) => {
    selection.modify('extend', direction, 'paragraphboundary')
    const text = selection.toString()
    selection.collapse(anchorNode, anchorOffset)
    return text
  })
})()`

/** Empty at the ends of a field and beside a selection; null when no field of the page has the focus. */
export async function neighboursOfCaret(window: AppWindow): Promise<Ends | null> {
  try {
    const texts = await window.page.evaluate(NEIGHBOURS_OF_CARET)
    if (!Array.isArray(texts)) return null
    const [before = '', after = ''] = texts.map(String)
    return { before, after }
  } catch {
    return null
  }
}
