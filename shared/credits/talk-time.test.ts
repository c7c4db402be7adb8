import { expect, it } from 'vitest'
import {
  creditsToTalkTimeSeconds,
  formatBalance,
  formatCreditsAsTalkTime,
  formatTalkTime,
  formatWordsAsTalkTime,
} from './talk-time'

it('shows time to talk in whole parts', () => {
  expect([Number.NaN, 59.9, 60, 119, 3600, 3660, 7200].map(formatTalkTime)).toEqual([
    '0 sec',
    '59 sec',
    '1 min',
    '1 min',
    '1 hr',
    '1 hr 1 min',
    '2 hrs',
  ])
})

it('turns credits and words into time', () => {
  expect([
    creditsToTalkTimeSeconds(2000, null, 'pro'),
    creditsToTalkTimeSeconds(2000, null, 'everyday'),
  ]).toEqual([421, 800])
  expect([creditsToTalkTimeSeconds(400, 1.5, 'pro'), creditsToTalkTimeSeconds(400, 1.5, 'everyday')]).toEqual(
    [600, 160],
  )
  const rates = { creditsPerMinute: 300, everydayCreditsPerMinute: 150 }
  expect([
    formatCreditsAsTalkTime(100, 'pro'),
    formatCreditsAsTalkTime(2000, 'pro'),
    formatCreditsAsTalkTime(2000, 'pro', rates),
  ]).toEqual(['0 sec', '7 min', '6 min'])
  expect([100, 2000].map((credits) => formatBalance(credits, 'pro'))).toEqual(['21 sec', '7 min'])
  expect([3, 149, 450].map(formatWordsAsTalkTime)).toEqual(['1 sec', '1 min', '3 min'])
})
