import { expect, it } from 'vitest'
import { checkNode } from './node'

it.each([
  ['20.20.2', true, '2026-12-24', false],
  ['24.1.0', true, '2028-04-30', true],
  ['24.1.0', true, '2028-05-01', false],
  ['25.9.0', false, '2026-01-01', false],
  ['28.3.0', true, '2028-12-01', true],
])('packs Node %s (long-term support: %s) on %s: %s', (version, hasLongTermSupport, day, packs) => {
  const check = () => checkNode(version, hasLongTermSupport, new Date(day))
  if (packs) check()
  else expect(check).toThrow(`Node ${version} has no support any more`)
})
