// Reads where the user is: the selection, and the text around an earlier insert.

import type { Operations } from '../protocol'
import { hasTerminalKeys } from '../terminals'
import { has, isPassword, offers, selectionOf, textOf } from './element'
import type { Focus } from './focus'
import { press } from './keys'
import { frontProgram } from './program'

/** Stands in a text for something that isn't text, such as a picture or a paragraph of its own. */
const EMBEDDED = '\ufffc'

export function createReader(focus: Focus): Pick<Operations, 'read' | 'copySelection' | 'postCopy'> {
  return {
    read({ range, margin, appBundleId }) {
      const program = frontProgram()
      const element = program?.id === appBundleId ? focus.in(program) : null
      if (!element || !offers(element, 'Text') || isPassword(element))
        return { success: false, error: 'FAILED' }
      const wanted = range.location + range.length + margin
      const upToEnd = textOf(element, 0, wanted + 1)
      const windowStart = Math.max(0, range.location - margin)
      return {
        success: true,
        text: upToEnd.slice(windowStart, wanted),
        windowStart,
        reachedEnd: upToEnd.length <= wanted,
      }
    },

    copySelection() {
      const program = frontProgram()
      if (!program) return { success: false, error: 'NO_FOCUSED_FIELD' }
      const appBundleId = program.id
      const element = focus.in(program)
      if (!element || !offers(element, 'Text'))
        // A terminal can't be made to copy either, so that nothing is what can be had.
        return {
          success: false,
          error: hasTerminalKeys(appBundleId) ? 'NO_SELECTION' : 'NO_FOCUSED_FIELD',
          appBundleId,
        }
      if (isPassword(element)) return { success: false, error: 'NO_SELECTION', appBundleId }
      const selection = selectionOf(element)
      const text = selection ? textOf(element, selection.start, selection.end) : ''
      // Parts with a text of their own have a selection of their own, which this element doesn't know.
      if (text.includes(EMBEDDED) || (!selection && element.get_child_count() > 0))
        return { success: false, error: 'FAILED', appBundleId }
      if (!selection && !has(element, 'EDITABLE')) return { success: false, error: 'FAILED', appBundleId }
      if (!text) return { success: false, error: 'NO_SELECTION', appBundleId }
      return { success: true, text, appBundleId }
    },

    postCopy() {
      const program = frontProgram()
      return !!program && !hasTerminalKeys(program.id) && press('Control_L', 'c')
    },
  }
}
