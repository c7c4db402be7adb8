/*
 * Runs `resolveTrial` through a table of cases against one fixed moment, so the result doesn't
 * hang on the clock.
 */
import { expect, it } from 'vitest'
import { resolveTrial } from './stage'

/**
 * Months count from 0, so this is 20 May, in local time. Starting at noon leaves room on both
 * sides: 0.1 days later is 14:24 on the same day.
 */
const noon = new Date(2026, 4, 20, 12).getTime()
const inDays = (days: number) => new Date(noon + days * 86_400_000).toISOString()

it.each([
  ['a fresh gift', { balance: 5000, expiresAt: inDays(14) }, 'welcome'],
  ['a gift without an end', { balance: 5000, expiresAt: 'never' }, 'welcome'],
  ['a day without Pro', { balance: 9000, expiresAt: inDays(13) }, 'unused'],
  ['a gift in use', { balance: 2000, expiresAt: inDays(0.1) }, 'inUse'],
  ['nothing left', { balance: 0, expiresAt: inDays(3) }, 'exhausted'],
  ['nothing left, not to be told', { balance: 0, expiresAt: inDays(3), bannerFlagEnabled: false }, undefined],
  ['the day after', { balance: 0, expiresAt: inDays(-1.5) }, 'expired'],
  [
    'the day after, not to be told',
    { balance: 9, expiresAt: inDays(-1), bannerFlagEnabled: false },
    undefined,
  ],
  ['two days after', { balance: 0, expiresAt: inDays(-2) }, undefined],
  ['no gift', { totalGranted: 0, balance: 0, expiresAt: null }, undefined],
])('knows where the trial stands with %s', (_, input, stage) => {
  // Each case names just what differs, as `input` is spread last and wins.
  const usual = { totalGranted: 5000, bannerFlagEnabled: true, graceDaysAfterExpiry: 1 }
  expect(resolveTrial({ ...usual, ...input }, noon)?.stage).toBe(stage)
})
