/*
 * Checks the cleaning of transcripts and the layout of a WAV file.
 */
import { expect, test } from 'vitest'
import { sanitizeTranscriptText } from './transcript-text'
import { encodePcm16Wav } from './wav'

// A marker that is the whole transcript stays, while the same marker among other words is dropped.
test.each([
  [null, ''],
  ['  Hello\t\tworld\r\n\r\n\r\n  next', 'Hello world\n\nnext'],
  ['[Inaudible]', '[Inaudible]'],
  ['a [BLANK_AUDIO] b [Inaudible] c', 'a b c'],
  ['>> [INAUDIBLE] yes >> no', 'yes >> no'],
  ['(Speaking in foreign language)', '(Speaking in foreign language)'],
  ['so (speaking in foreign language)', 'so'],
])('the transcript %j is cleaned to %j', (text, clean) => {
  expect(sanitizeTranscriptText(text)).toBe(clean)
})

test('samples become a WAV file with their sizes in its header', () => {
  const file = Buffer.from(encodePcm16Wav(new Int16Array(16000).fill(-2)).buffer)
  expect(file.length).toBe(32044)
  expect([
    file.toString('latin1', 0, 4),
    file.toString('latin1', 8, 16),
    file.toString('latin1', 36, 40),
  ]).toEqual(['RIFF', 'WAVEfmt ', 'data'])
  // 16000 samples of two bytes make 32000 bytes of data. With the 44 bytes of header the file has
  // 32044, and the size at offset 4 leaves out the first eight.
  expect([4, 24, 28, 40].map((at) => file.readUInt32LE(at))).toEqual([32036, 16000, 32000, 32000])
  expect(file.readInt16LE(32042)).toBe(-2)
})
