import { expect, it } from 'vitest'
import { changesOf, DEFAULT_FORM, formOf, readWord, switchMisspelling } from './word-form'

it('keeps what was typed as the correct form, whichever way the switch goes', () => {
  const word = { ...DEFAULT_FORM, from: 'Wembrix' }
  const correction = switchMisspelling(word, true)
  expect(correction).toEqual({ correctMisspelling: true, from: '', to: 'Wembrix' })
  expect(readWord(correction)).toBeNull()
  expect(readWord({ ...correction, from: ' wembrik ' })).toEqual({ from: 'wembrik', to: 'Wembrix' })
  expect(readWord(switchMisspelling(correction, false))).toEqual({ from: 'Wembrix', to: 'Wembrix' })
})

it('sends of an edit only what it changes, and brings the entry back into use', () => {
  const entry = { uid: 'a', from: 'wembrik', to: 'Wembrix', isActive: false }
  const form = formOf(entry)
  expect(changesOf(entry, readWord(form)!)).toEqual({ isActive: true })
  const asWord = readWord(switchMisspelling(form, false))!
  expect(changesOf({ ...entry, isActive: true }, asWord)).toEqual({ from: 'Wembrix' })
  const capitals = { ...entry, from: 'wembrix', isActive: true }
  expect(formOf(capitals)).toEqual({ ...DEFAULT_FORM, from: 'Wembrix' })
  expect(changesOf(capitals, readWord(formOf(capitals))!)).toEqual({})
})
