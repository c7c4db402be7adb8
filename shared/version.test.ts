import { expect, it } from 'vitest'
import { isSemverLessThan } from './version'

it.each([
  ['1.2.3', '1.10.0', true],
  ['1.10.0', '1.9.9', false],
  ['1.2', '1.2.0', false],
  ['1.2.3-beta.1', '1.2.3', false],
  ['1.2.3+7', '1.2.4', true],
  ['dev', '0.1', true],
])('takes version %s for older than %s: %s', (current, other, older) => {
  expect(isSemverLessThan(current, other)).toBe(older)
})
