/*
 * Checks that an error is described by type and stack frames alone, even when its message spans
 * two lines.
 */
import { expect, test } from 'vitest'
import { describeError } from './process'

test('what the user said never reaches the error output', () => {
  const error = new TypeError('cannot style "my secret\n    words"')
  const line = describeError(error)
  expect(line).toMatch(/^TypeError\n\s+at /)
  expect(line).not.toMatch(/secret|words/)
  expect(describeError('my secret')).toBe('string')
})
