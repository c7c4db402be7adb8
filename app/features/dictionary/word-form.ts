// What is typed about a word, and what becomes of it.

import { type DictionaryEntry, isVocabularyWord, wordOf } from '../../../shared/dictionary/entries'

export interface WordForm {
  /**
   * When it is off, the form takes one word that dictation should know; when it is on, misspellings and the word that
   * is meant.
   */
  correctMisspelling: boolean
  from: string
  to: string
}

export const DEFAULT_FORM: WordForm = { correctMisspelling: false, from: '', to: '' }

/** Turns the switch. What was typed stays as the correct word, whichever way it goes. */
export function switchMisspelling({ from, to }: WordForm, correctMisspelling: boolean): WordForm {
  const word = to || from
  return correctMisspelling ? { correctMisspelling, from: '', to: word } : { ...DEFAULT_FORM, from: word }
}

/** The word as it is to be saved; null while something is missing. */
export function readWord({ correctMisspelling, from, to }: WordForm): { from: string; to: string } | null {
  const said = from.trim()
  const written = correctMisspelling ? to.trim() : said
  return said && written ? { from: said, to: written } : null
}

export const formOf = (entry: DictionaryEntry): WordForm =>
  isVocabularyWord(entry)
    ? { ...DEFAULT_FORM, from: wordOf(entry) }
    : { correctMisspelling: true, from: entry.from, to: entry.to }

/** What has to be sent of an edited word. Editing one puts it to use again. */
export function changesOf(
  entry: DictionaryEntry,
  word: { from: string; to: string },
): Partial<Pick<DictionaryEntry, 'from' | 'to' | 'isActive'>> {
  const shown = readWord(formOf(entry))
  // The form may have shown one word for an entry whose two words differ. When it was left as it was, neither changes.
  const before = shown?.from === word.from && shown.to === word.to ? word : entry
  return {
    ...(word.from !== before.from && { from: word.from }),
    ...(word.to !== before.to && { to: word.to }),
    ...(!entry.isActive && { isActive: true }),
  }
}
