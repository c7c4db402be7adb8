// Reads where the user is: the selection, and the text around an earlier insert.

import Atspi from 'gi://Atspi?version=2.0'
import type { Operations } from '../protocol'
import { type Element, NATIVE_TOOLKITS, offers, PASSWORD, selectionOf, textOf } from './element'
import { countsInUnits } from './field'
import type { Focus, Focused } from './focus'
import { press } from './keys'
import { frontProgram } from './program'
import { isTerminalLike } from './terminal'

/** Stands in a text for something that isn't text, such as a picture or a paragraph of its own. */
const EMBEDDED = '\ufffc'

const NOT_IN_FRONT = { success: false, error: 'NOT_IN_FRONT' } as const

/** A page may make its field anew while somebody writes in it: then the old one is dead. */
function isAlive(element: Element): boolean {
  try {
    return !element.get_state_set().contains(Atspi.StateType.DEFUNCT)
  } catch {
    return false
  }
}

export function createReader(focus: Focus): Pick<Operations, 'read' | 'copySelection' | 'postCopy'> {
  /** The field that was read last. */
  let followed: Element | null = null
  let measured: { element: Element; place: number; surplus: number; half: number } | null = null

  /**
   * How many units more than characters stand before a place, and whether it lies within a character. A text that is
   * watched is read again and again, and all that stands before it only once.
   */
  function measureBefore({ element, toolkit }: Focused, place: number): { surplus: number; half: number } {
    if (countsInUnits(toolkit)) return { surplus: 0, half: 0 }
    if (measured?.element !== element || measured?.place !== place) {
      const before = textOf(element, 0, Math.min(place, element.get_character_count())).slice(0, place)
      const surplus = before.match(/[\ud800-\udbff][\udc00-\udfff]/g)?.length ?? 0
      measured = { element, place, surplus, half: /[\ud800-\udbff]$/.test(before) ? 1 : 0 }
    }
    return measured
  }

  return {
    read({ range, margin, appBundleId, isSameField }) {
      const program = frontProgram()
      const focused = program?.id === appBundleId ? focus.in(program) : null
      if (!focused || focused.role === PASSWORD || !offers(focused.element, 'Text')) return NOT_IN_FRONT
      const { element } = focused
      if (isSameField && followed !== element && followed && isAlive(followed)) return NOT_IN_FRONT
      followed = element
      const place = Math.max(0, range.location - margin)
      const { surplus, half } = measureBefore(focused, place)
      const from = place - surplus
      const windowStart = place + half
      const size = range.location + range.length + margin - windowStart
      // Some programs answer nothing when asked for more than there is.
      const to = Math.min(from + size + 1, element.get_character_count())
      const text = from < to ? textOf(element, from, to) : ''
      const passed = element.get_caret_offset() - from
      const isCaretIn = passed >= 0 && passed <= to - from
      const before = countsInUnits(focused.toolkit) ? passed : [...text].slice(0, passed).join('').length
      return {
        success: true,
        text: text.slice(0, size),
        windowStart,
        reachedEnd: text.length <= size,
        ...(isCaretIn && { caret: windowStart + before }),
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
