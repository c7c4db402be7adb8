/*
 * Checks how many actions are counted when reported and seen texts arrive in different orders.
 */
import { expect, it } from 'vitest'
import { type OutputVersion, withReported, withSeen } from './output-versions'

/**
 * Both helpers turn a text into a step from one list to the next, so each case is a row of steps
 * applied to an empty list.
 */
const seen = (text: string) => (versions: readonly OutputVersion[]) => withSeen(versions, text)
const reported = (text: string) => (versions: readonly OutputVersion[]) => withReported(versions, text)

it.each([
  ['a take that the history tells of as well', [reported('A'), seen('A')], 1],
  ['a take that the history told of first', [seen('A'), reported('A')], 1],
  ['a polish that found nothing to change', [reported('A'), seen('A'), reported('A')], 2],
  ['a text that was changed by hand', [reported('A'), seen(' A '), seen('Ab')], 2],
  ['a field that was emptied', [reported('A'), seen(' ')], 1],
])('%s: actions done', (_, steps, done) => {
  const versions = steps.reduce<readonly OutputVersion[]>((all, step) => step(all), [])
  expect(versions).toHaveLength(done)
})
