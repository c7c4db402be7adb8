// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { describeReferral, getReferralStatus, nudgeTime } from './referral-status'

const friend = { wordsUsed: 0, referredAt: null, referralRewardGrantedAt: null }

it.each([
  [friend, '1 min left'],
  [{ ...friend, wordsUsed: 300 }, '0 sec left'],
  [{ ...friend, wordsUsed: 800 }, '0 sec left'],
  [{ ...friend, referredAt: '2025-03-05T12:00:00' }, '1 min left'],
  [{ ...friend, referralRewardGrantedAt: '2025-03-05T12:00:00' }, 'Granted on Mar 5, 2025'],
  [{ ...friend, referralRewardGrantedAt: 'soon' }, 'Reward granted'],
  [
    { ...friend, referralRewardGrantedAt: '2025-03-05T12:00:00', referredAt: '2025-02-01T12:00:00' },
    'Joined on February 1, 2025',
  ],
])('tells how far a friend is: %j', (user, status) => {
  expect(describeReferral(user)).toBe(status)
})

it('knows no time for a reminder that nobody named', () => {
  expect([nudgeTime(null), nudgeTime('soon')]).toEqual([null, null])
  expect(getReferralStatus({ wordsUsed: 215, referralRewardGrantedAt: null })).toBe('1 min left')
})
