import { expect, it } from 'vitest'
import { type Paragraph, selectedAcross } from './paragraphs'

const LETTER = ['Dear Ann,', '', 'We come today.', 'Tom']

/** A letter that is selected between two places, each a paragraph and an offset in it. */
function write([first, from]: number[], [last, to]: number[], lines = LETTER): Paragraph[] {
  const paragraphs: Paragraph[] = lines.map((line, at) => ({
    selected() {
      if (at < first! || at > last!) return null
      const [start, end] = [at === first ? from! : 0, at === last ? to! : line.length]
      return { text: line.slice(start, end), before: line.slice(0, start), after: line.slice(end) }
    },
    previous: () => paragraphs[at - 1] ?? null,
    next: () => paragraphs[at + 1] ?? null,
  }))
  return paragraphs
}

it.each([
  [
    'from within one to within another',
    [0, 5],
    [2, 7],
    { text: 'Ann,\n\nWe come', before: 'Dear ', after: ' today.' },
  ],
  ['a whole line', [2, 0], [3, 0], { text: 'We come today.\n', before: '', after: 'Tom' }],
  ['all', [0, 0], [3, 3], { text: LETTER.join('\n'), before: '', after: '' }],
  ['a part of one', [2, 0], [2, 7], null],
])('joins what is selected, whichever paragraph has the caret: %s', (_, from, to, selected) => {
  for (const paragraph of write(from, to).slice(from[0], to[0]! + 1))
    expect(selectedAcross(paragraph)).toEqual(selected)
})

it('gives up on more than can be read in time', () => {
  const lines = Array.from({ length: 2000 }, () => 'line')
  expect(() => selectedAcross(write([0, 0], [1999, 4], lines)[1999]!)).toThrow()
})
