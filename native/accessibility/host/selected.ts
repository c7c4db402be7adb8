// What is selected in the program in front: told by its elements, or by what was marked there.

import type { TextInsertionResult } from '../../../main/desktop/text/addon-types'
import type { Operations } from '../protocol'
import { copiesOnlySelections } from '../terminals'
import { offers, PASSWORD, selectionOf, textOf } from './element'
import { atCaret, EMBEDDED, isWholeCell } from './field'
import type { Focus, Focused } from './focus'
import { press } from './keys'
import type { Marks } from './marks'
import { frontProgram } from './program'
import { isTerminalIn } from './terminal'

interface Told {
  isSelected: boolean
  /** As much of the selected text as this element has. */
  text: string
}

export function createSelectedText(
  focus: Focus,
  marks: Marks,
): Pick<Operations, 'copySelection' | 'postCopy'> {
  /** The last mark that a program was made to copy for: nothing new is to be learned of it. */
  let copiedFor = -1

  return {
    async copySelection() {
      const program = frontProgram()
      if (!program) return { success: false, error: 'NO_FOCUSED_FIELD' }
      const appBundleId = program.id
      const nothing = { success: false, error: 'NO_SELECTION', appBundleId } as const
      const found = (text: string): TextInsertionResult => ({ success: true, text, appBundleId })

      let told: Told | null
      let isTerminal: boolean
      try {
        const focused = focus.in(program)
        told = focused && toldBy(focused)
        isTerminal = isTerminalIn(program, focused)
      } catch {
        // A program that hangs can't be made to copy either.
        return nothing
      }
      if (told && !told.isSelected) return nothing
      const part = told?.text.trim() ? told.text : ''
      // A terminal marks what it prints as well, and is never made to copy: that ends what runs there.
      if (isTerminal) return part ? found(part) : nothing

      const marked = await marks.textIn(program)
      if (marked.trim() && marked.includes(part.trim()) && (told || marks.isFresh())) return found(marked)
      if (part) return found(part)
      const isUncertain = told !== null || (marked.trim() !== '' && copiedFor !== marks.count())
      return isUncertain && copiesOnlySelections(program.id)
        ? { success: false, error: 'FAILED', appBundleId }
        : nothing
    },

    postCopy() {
      const program = frontProgram()
      if (!program || !copiesOnlySelections(program.id)) return false
      copiedFor = marks.count()
      return press('Control_L', 'c')
    },
  }
}

/** Null when the element can't tell. */
export function toldBy(focused: Focused): Told | null {
  const { element, role } = focused
  // The content of a cell is nothing that the user has selected.
  if (role === PASSWORD || isWholeCell(focused)) return { isSelected: false, text: '' }
  if (!offers(element, 'Text')) return null
  const isSelected = selectionOf(element) !== null
  // In a word processor each paragraph is an element, and the selection may lie in the one before.
  if (!isSelected && role === 'paragraph') return null
  const inner = atCaret(focused).element
  const selection = selectionOf(inner)
  const text = selection ? textOf(inner, selection.start, selection.end) : ''
  return { isSelected, text: text.includes(EMBEDDED) ? '' : text }
}
