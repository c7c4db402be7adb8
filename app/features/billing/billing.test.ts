/*
 * Checks the small functions behind the billing pages: names of purchases, the featured pack,
 * rupee amounts, day names and the weekly talk time. Where the present moment matters, it is
 * passed in as an argument, so no clock has to be faked.
 */
import { expect, it } from 'vitest'
import { parseUsage } from '../../../shared/account/usage'
import type { CurrentWeekCreditSummary } from '../../api/account/clients'
import type { CreditPack } from '../../api/billing/payments'
import { formatBillingPlanLabel } from './labels'
import { formatInr, resolveFeaturedPack } from './packs/packs'
import { formatWhen } from './records/when'
import { resolveWeek } from './usage/week'

// Plain objects inherit a property named 'constructor', so a careless lookup in a table of labels
// would return a function instead of a name.
it.each([
  [' Growth_99 ', 'Growth pack'],
  ['team-annual_plan', 'Team Annual Plan'],
  ['__', 'Top-up'],
  ['constructor', 'Constructor'],
  [undefined, 'Top-up'],
])('names what was bought as %j', (code, label) => expect(formatBillingPlanLabel(code)).toBe(label))

// Only the exact code 'growth' wins. Otherwise the middle pack is taken, rounded up: of six the
// one at index 3, 'd', and of two the one at index 1, 'b'.
it.each([
  [['a', 'growth', 'c'], 'growth'],
  [['a', 'growth_99', 'c', 'd', 'Growth', 'f'], 'd'],
  [['a', 'b'], 'b'],
  [[], undefined],
])('features of %j the pack %s', (codes, featured) => {
  const packs = codes.map((planCode) => ({ planCode }) as CreditPack)
  expect(resolveFeaturedPack(packs)?.planCode).toBe(featured)
})

it('writes rupees whole, or with both digits of the paise', () => {
  expect([99, 99.5].map(formatInr)).toEqual(['₹99', '₹99.50'])
})

it('tells days by the calendar', () => {
  // Month 4 is May. At ten past midnight, 23:50 is only 20 minutes ago and must still read as
  // yesterday.
  const now = new Date(2026, 4, 20, 0, 10).getTime()
  const at = (...time: [number, number, number]) => new Date(2026, 4, ...time).toISOString()
  expect(formatWhen(at(20, 0, 5), now)).toMatch(/^Today, /)
  expect(formatWhen(at(19, 23, 50), now)).toMatch(/^Yesterday, /)
  expect(formatWhen(at(18, 23, 50), now)).toMatch(/18.*2026, /)
  expect(formatWhen('', now)).toBe('-')
})

// A part of a day counts as a whole one, so 20 hours give 1, and a past date gives 0. Without
// resetsAt the end of the week is used, four days away, but an unreadable one gives null.
it.each([
  [{ resetsAt: 'x' }, null],
  [{ resetsAt: '2026-05-20T20:00:00Z' }, 1],
  [{ resetsAt: '2026-05-01T00:00:00Z' }, 0],
  [{}, 4],
])('counts the days until free talk time comes back, from %j', (usage, days) => {
  const summary = {
    weekEndDate: '2026-05-24T00:00:00Z',
    byFunding: { quota: { rawWords: -1 }, wallet: { rawWords: 3 } },
  } as CurrentWeekCreditSummary
  const week = resolveWeek(parseUsage(usage), summary, Date.parse('2026-05-20T00:00:00Z'))
  expect(week).toMatchObject({ renewalDays: days, freeLimit: 2000, basicWords: 0, proWords: 3 })
})
