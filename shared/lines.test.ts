/*
 * Checks that messages survive odd characters, foreign lines and arbitrary chunk borders.
 */
import { PassThrough } from 'node:stream'
import { expect, it } from 'vitest'
import { readMessages } from './lines'

it('reads a message a line, whatever stands in its text', async () => {
  const output = new PassThrough()
  const heard: unknown[] = []
  readMessages(output, (message) => heard.push(message))
  const messages = ['one\u2028two\u2029three\u0085four', 'ümlaut and 🎙', 'after what nobody can read'].map(
    (text) => ({ text }),
  )
  const [first, second, third] = messages.map((message) => `${JSON.stringify(message)}\n`)
  // None of the lines between the second and third message holds a JSON object, and the last one
  // lacks its line feed, so it stays buffered.
  const bytes = Buffer.from(
    `${first}${second}a library's warning\n{"text":\n12\nnull\n\n${third}{"text":"unfin`,
  )
  // In pieces that end in the middle of lines and of characters.
  for (let at = 0; at < bytes.length; at += 7) output.write(bytes.subarray(at, at + 7))
  // The stream delivers its data asynchronously; this lets it finish first.
  await new Promise((read) => setImmediate(read))
  expect(heard).toEqual(messages)
})
