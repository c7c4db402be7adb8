// Reads where the user is: the selection, and the text around an earlier insert.

import type { Operations } from '../protocol'
import { NATIVE_TOOLKITS, offers, PASSWORD, selectionOf, textOf } from './element'
import type { Focus, Focused } from './focus'
import { press } from './keys'
import { frontProgram } from './program'
import { isTerminalLike } from './terminal'

/** Stands in a text for something that isn't text, such as a picture or a paragraph of its own. */
const EMBEDDED = '\ufffc'

export function createReader(focus: Focus): Pick<Operations, 'read' | 'copySelection' | 'postCopy'> {
  return {
    read({ range, margin, appBundleId }) {
      const program = frontProgram()
      const focused = program?.id === appBundleId ? focus.in(program) : null
      if (!focused || focused.role === PASSWORD || !offers(focused.element, 'Text'))
        return { success: false, error: 'FAILED' }
      const { element } = focused
      const wanted = range.location + range.length + margin
      // Some programs answer nothing when asked for more than there is.
      const upToEnd = textOf(element, 0, Math.min(wanted + 1, element.get_character_count()))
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
      const nothing = { success: false, error: 'NO_SELECTION', appBundleId } as const
      const uncertain = { success: false, error: 'FAILED', appBundleId } as const
      let focused: Focused | null
      try {
        focused = focus.in(program)
      } catch {
        // A program that hangs can't be made to copy either.
        return nothing
      }
      if (!focused || !offers(focused.element, 'Text'))
        // A terminal can't be made to copy either, so that nothing is what can be had.
        return isTerminalLike(program, focused) ? nothing : { ...uncertain, error: 'NO_FOCUSED_FIELD' }
      const { element, role, toolkit, isEditable } = focused
      if (role === PASSWORD) return nothing
      const selection = selectionOf(element)
      const text = selection ? textOf(element, selection.start, selection.end) : ''
      if (text && !text.includes(EMBEDDED)) return { success: true, text, appBundleId }
      if (isTerminalLike(program, focused)) return nothing
      // Parts of a page have a selection of their own, which this element doesn't know.
      const hasParts = !NATIVE_TOOLKITS.has(toolkit) && element.get_child_count() > 0
      return text || !isEditable || hasParts ? uncertain : nothing
    },

    postCopy() {
      const program = frontProgram()
      return !!program && !isTerminalLike(program, focus.in(program)) && press('Control_L', 'c')
    },
  }
}
