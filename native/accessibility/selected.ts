// What is selected, by what the element with the keyboard tells and by what was marked last.

export interface Told {
  isSelected: boolean
  /** As much of the selected text as this element has. */
  text: string
  /** The selection may go on in the next element. */
  isPart?: boolean
}

interface Clues {
  /** Null when the element can't tell. */
  told: Told | null
  /** A terminal also marks what it prints. */
  isTerminal: boolean
  /** The text that was marked last, if it was in this program. */
  marked(): Promise<string>
  /** Whether the user has done nothing since that could have taken the mark away. */
  isFresh(): boolean
}

/** Empty when nothing is selected; null when only the program itself knows. */
export async function findSelected({ told, isTerminal, marked, isFresh }: Clues): Promise<string | null> {
  if (told && !told.isSelected) return ''
  const part = told?.text.trim() ? told.text : ''
  if (isTerminal || (part && !told?.isPart)) return part
  const mark = await marked()
  if (!mark.trim()) return part || (told ? null : '')
  // A mark is the last selection of all; what is selected now is that one, or was never marked.
  if (told ? mark.includes(part.trim()) : isFresh()) return mark
  return part || null
}
