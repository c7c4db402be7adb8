import { expect, it } from 'vitest'
import { type Arrow, blanksAround, blanksOf, findSelected, leaveLineBreak, type Told } from './selected'

const nothing: Told = { isSelected: false, text: '' }
const word: Told = { isSelected: true, text: 'word' }
const line: Told = { isSelected: true, text: 'second line', isPart: true }
const elsewhere: Told = { isSelected: true, text: '', isPart: true }
const BOTH = 'first line\nsecond line'

it.each<[what: string, told: Told | null, mark: string, isFresh: boolean, selected: string | null]>([
  ['an editor that has nothing selected, and marked something before', nothing, 'word', true, ''],
  ['an editor that tells all', word, 'a word of before', true, 'word'],
  ['an editor where only a line break is selected', { isSelected: true, text: '\n' }, 'word', true, '\n'],
  ['a document that tells of the last line alone', line, BOTH, false, BOTH],
  [
    'a page with other blanks than its mark',
    line,
    BOTH.replaceAll(' ', '\u00a0'),
    false,
    BOTH.replaceAll(' ', '\u00a0'),
  ],
  ['a document that marked something else before', line, 'other', false, 'second line'],
  [
    'a list that tells its last item with a dot in front',
    { ...line, text: '• second line', isSpread: true },
    BOTH,
    false,
    null,
  ],
  ['a page whose parts hold the selection', elsewhere, BOTH, false, BOTH],
  ['a page that marks nothing', elsewhere, '', false, null],
  ['a program that tells nothing, right after the mark', null, 'word', true, 'word'],
  ['a program that tells nothing, after a click', null, 'word', false, null],
  ['a program that tells nothing, and has marked nothing', null, '', true, ''],
])('finds what is selected in %s', async (_what, told, mark, isFresh, selected) => {
  const clues = { told, isTerminal: false, marked: async () => mark, isFresh: () => isFresh }
  expect(await findSelected(clues)).toBe(selected)
})

it('takes nothing for selected that a terminal has marked', async () => {
  const clues = { isTerminal: true, marked: async () => 'printed', isFresh: () => true }
  expect(await findSelected({ ...clues, told: null })).toBe('')
  expect(await findSelected({ ...clues, told: word })).toBe('word')
})

it('keeps the blanks around a selected word, but no line break where that could run the text', () => {
  expect(blanksOf('long ')).toEqual({ before: '', after: ' ' })
  expect(blanksOf(' long\n')).toEqual({ before: ' ', after: '' })
  expect(blanksAround(' a long line\n')).toEqual({ before: ' ', after: '\n' })
})

const moves = { Left: -1, Right: 1 }

it.each([
  ['three clicks', [4, 9], moves, 'beta', ''],
  ['three clicks on a text from right to left', [4, 9], { Left: 1, Right: -1 }, 'beta', ''],
  ['a selection from its end on', [9, 4], moves, 'beta\n', '\n'],
  ['a selection from its end up to the beginning of the field', [4, 0], moves, 'one\n', '\n'],
  ['a selection without a line break', [4, 8], moves, 'beta', ''],
  ['a selection in a terminal', [4, 9], { Left: 0, Right: 0 }, 'beta\n', ''],
] as const)('keeps the next line one of its own after %s', async (_what, [from, to], keys, left, after) => {
  let end: number = to
  const selected = () => 'one\nbeta\nthree'.slice(Math.min(from, end), Math.max(from, end))
  const extend = async (key: Arrow) => {
    end = Math.max(0, end + keys[key])
    return selected()
  }
  expect(await leaveLineBreak(selected(), extend)).toEqual({ before: '', after })
  expect(selected()).toBe(left)
})
