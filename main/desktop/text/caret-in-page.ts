// What stands beside the caret in the application's own main window, which is asked through its page.

import type { AppWindow } from '../../../platform'
import type { Ends } from '../../../shared/text/spacing'

const NEIGHBOURS_OF_CARET = `(() => {
  const element = document.activeElement
  if (!element) return null
  if (['INPUT', 'TEXTAREA'].includes(element.tagName)) {
    const { value, selectionStart, selectionEnd } = element
    return selectionStart === selectionEnd ? [value.charAt(selectionStart - 1), value.charAt(selectionStart)] : ['', '']
  }
  if (!element.isContentEditable && element.getAttribute('role') !== 'textbox') return null
  const selection = getSelection()
  if (!selection.isCollapsed || !selection.anchorNode) return ['', '']
  const { anchorNode, anchorOffset } = selection
  return ['backward', 'forward'].map((direction) => {
    selection.modify('extend', direction, 'character')
    const character = selection.toString()
    selection.collapse(anchorNode, anchorOffset)
    return character
  })
})()`

/** Empty at the ends of a field and beside a selection; null when no field of the page has the focus. */
export async function neighboursOfCaret(window: AppWindow): Promise<Ends | null> {
  try {
    const characters = await window.page.evaluate(NEIGHBOURS_OF_CARET)
    if (!Array.isArray(characters)) return null
    const [before = '', after = ''] = characters.map(String)
    return { before, after }
  } catch {
    return null
  }
}
