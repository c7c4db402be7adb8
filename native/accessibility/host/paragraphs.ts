import Atspi from 'gi://Atspi?version=2.0'
import type { Paragraph } from '../paragraphs'
import { type Element, textOf } from './element'

/** So much of the text before a selection is read. */
const NEARBY = 100

function neighbour(element: Element, way: number): Paragraph | null {
  const relations: Element[] = element.get_relation_set()
  const relation = relations.find((one) => one.get_relation_type() === way)
  return relation ? toParagraph(relation.get_target(0)) : null
}

/** Only those on the screen are in the program's tree, but each names its neighbours. */
export const toParagraph = (element: Element): Paragraph => ({
  selected() {
    const { start_offset: one, end_offset: other } = Atspi.Text.prototype.get_selection.call(element, 0)
    if (one < 0) return null
    const [start, end] = [Math.min(one, other), Math.max(one, other)]
    return {
      text: end > start ? textOf(element, start, end) : '',
      // Of most paragraphs nobody asks for these.
      get before() {
        return start > 0 ? textOf(element, Math.max(0, start - NEARBY), start) : ''
      },
      get after() {
        return textOf(element, end, end + 2)
      },
    }
  },
  previous: () => neighbour(element, Atspi.RelationType.FLOWS_FROM),
  next: () => neighbour(element, Atspi.RelationType.FLOWS_TO),
})
