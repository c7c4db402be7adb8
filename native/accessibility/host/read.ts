// Reads the text around an earlier insert.

import type { Operations } from '../protocol'
import { type Element, isAlive, offers, PASSWORD, textOf } from './element'
import { atCaret, countsInUnits, mustNotBeAsked } from './field'
import type { Focus, Focused } from './focus'
import { frontProgram } from './program'

const NOT_IN_FRONT = { success: false, error: 'NOT_IN_FRONT' } as const

export function createReader(focus: Focus): Pick<Operations, 'read'> {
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
      const outer = program?.id === appBundleId ? focus.in(program) : null
      if (!outer || outer.role === PASSWORD || !offers(outer.element, 'Text')) return NOT_IN_FRONT
      if (mustNotBeAsked(outer)) return NOT_IN_FRONT
      const focused = atCaret(outer)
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
  }
}
