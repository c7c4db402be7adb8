import { expect, it } from 'vitest'
import { sanitizeTranscriptText } from './transcript-text'

it.each([
  [undefined, ''],
  ['   ', ''],
  ['  Hello\t\tworld\r\n\r\n\r\n  next', 'Hello world\n\nnext'],
  ['one [BLANK_AUDIO] two', 'one two'],
  ['>> [INAUDIBLE] yes', 'yes'],
  ['>> yes', '>> yes'],
  ['[Inaudible]', '[Inaudible]'],
  ['a [Inaudible] [BLANK_AUDIO] b', 'a b'],
  ['(Speaking in foreign language)', '(Speaking in foreign language)'],
  ['(speaking in foreign language) ok', 'ok'],
])('cleans %j', (text, cleaned) => {
  expect(sanitizeTranscriptText(text)).toBe(cleaned)
})
