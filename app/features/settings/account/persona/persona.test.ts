// @vitest-environment happy-dom
import { Editor } from '@tiptap/core'
import { expect, it } from 'vitest'
import { getEditorMarkdown, personaExtensions } from './extensions'
import { buildPersonaTemplate, countWords } from './persona-text'

const nobody = { name: ' ', email: '', designation: '', company: '', socialLinks: [] }

it('suggests a persona from what is known', () => {
  expect(countWords(buildPersonaTemplate(nobody))).toBe(17)
  expect(countWords(buildPersonaTemplate({ ...nobody, designation: 'Designer' }))).toBe(20)
  const ada = {
    name: 'Ada Moss ',
    email: 'ada@example.com',
    designation: '',
    company: 'Northwind',
    socialLinks: ['https://github.com/ada', ' '],
  }
  expect(buildPersonaTemplate(ada).split('\n')).toEqual([
    '## About me',
    "I'm **Ada Moss**, at Northwind.",
    '',
    'You can reach me at ada@example.com.',
    '',
    '## Find me online',
    '- [GitHub](https://github.com/ada)',
    '',
    '## How I communicate',
    "_Describe your tone, quirks, dos and don'ts here._",
  ])
})

// In the second text the comma is left standing alone once the asterisks are blanks, so it counts
// as a word beside Hi, well, known and one.
it.each([
  ['', 0],
  ['## **Hi**, well-known _one_', 5],
  ['- [Site](https://x.com)', 2],
])('counts the words of %j', (markdown, words) => expect(countWords(markdown)).toBe(words))

it('writes what it has read so that it stays the same from then on', () => {
  const editor = new Editor({ extensions: personaExtensions })
  const rewrite = (markdown: string) => {
    editor.commands.setContent(markdown)
    return getEditorMarkdown(editor)
  }
  const persona =
    '# Ada\n\n### Tone\nshort,\nnever *rude*  \nor `loud`, a_b * c, <b>bold</b>, x.com/a_b\n\n> quoted\n\n1. one\n2. two\n\n- [a](https://a.com)\n\n---\n\n```\ncode\n```'
  // The first pass may change the text, since the editor has no rule or code block, for example.
  // The second must not, or a persona would look edited each time it is loaded.
  const written = rewrite(persona)
  expect(rewrite(written)).toBe(written)
  // An email address becomes a link in the editor. Written as [address](mailto:address) it would
  // count as two words, so getEditorMarkdown has to turn it back into the bare address.
  const template = buildPersonaTemplate({ ...nobody, email: 'ada@example.com' })
  expect(countWords(rewrite(template))).toBe(countWords(template))
  for (const part of [
    'Ada',
    '### Tone',
    '*rude*',
    '`loud`',
    '> quoted',
    '1. one',
    '- [a](https://a.com)',
    'code',
  ])
    expect(written).toContain(part)
  editor.destroy()
})
