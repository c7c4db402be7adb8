// A text field of another program, in UTF-16 units. Most programs count its text in characters.

import type { TextRange } from '../../../main/desktop/text/addon-types'
import { type Element, has, isPassword, offers, selectionOf, textOf } from './element'

export interface Field {
  /** Takes text by a direct call; otherwise it has to be pasted. */
  readonly takesText: boolean
  /** A password: nothing of its text is ever read. */
  readonly isSecret: boolean
  /** Where the next text goes: the selection, or the caret as an empty range. */
  target(): TextRange
  read(range: TextRange): string
  /** Where a text stands that was put at this place: there, or at the one other place that has it. */
  find(text: string, placed: TextRange | undefined): TextRange | null
  select(range: TextRange): void
  /** Null when the program refused. The range is missing when what happened could not be seen. */
  replace(target: TextRange | null, text: string): { range?: TextRange; verified: boolean } | null
}

export function createField(element: Element): Field {
  const isSecret = isPassword(element)
  const countsUnits = element.get_application()?.get_toolkit_name() === 'Qt'

  function sizeOf(text: string): number {
    return countsUnits ? text.length : [...text].length
  }

  function toUnits(offset: number): number {
    return countsUnits || isSecret ? offset : textOf(element, 0, offset).length
  }

  function toOffset(units: number): number {
    // No character is shorter than a unit, so that many characters are enough.
    return countsUnits || isSecret ? units : sizeOf(textOf(element, 0, units).slice(0, units))
  }

  function read({ location, length }: TextRange): string {
    return isSecret ? '' : textOf(element, 0, location + length).slice(location, location + length)
  }

  return {
    takesText: offers(element, 'EditableText'),
    isSecret,
    read,
    target() {
      const selection = selectionOf(element)
      if (!selection) return { location: toUnits(element.get_caret_offset()), length: 0 }
      const location = toUnits(selection.start)
      return { location, length: toUnits(selection.end) - location }
    },
    find(text, placed) {
      if (placed && read(placed) === text) return placed
      const all = isSecret ? '' : textOf(element)
      const location = all.indexOf(text)
      if (location < 0 || all.includes(text, location + 1)) return null
      return { location, length: text.length }
    },
    select({ location, length }) {
      const start = toOffset(location)
      const end = toOffset(location + length)
      if (element.get_n_selections() > 0) element.set_selection(0, start, end)
      else element.add_selection(start, end)
    },
    replace(target, text) {
      const typed = has(element, 'MULTI_LINE') ? text : text.replace(/\s*\n\s*/g, ' ')
      const selection = target
        ? { start: toOffset(target.location), end: toOffset(target.location + target.length) }
        : selectionOf(element)
      const start = selection?.start ?? element.get_caret_offset()
      const end = start + sizeOf(typed)
      if (selection && selection.end > start) element.delete_text(start, selection.end)
      try {
        // Qt wants the length in units, all others in bytes.
        const length = countsUnits ? typed.length : new TextEncoder().encode(typed).length
        if (!element.insert_text(start, typed, length)) return null
        if (element.get_caret_offset() !== end) element.set_caret_offset(end)
        if (isSecret) return { verified: true }
        const upToEnd = textOf(element, 0, end)
        if (!upToEnd.endsWith(typed)) return { verified: false }
        return { verified: true, range: { location: upToEnd.length - typed.length, length: typed.length } }
      } catch {
        // The program stopped answering: the text may or may not have reached it.
        return { verified: false }
      }
    },
  }
}
