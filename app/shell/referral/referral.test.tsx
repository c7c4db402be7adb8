// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { replyData } from '../../api/backend.fixture'
import { openFreeCreditsModal } from '../../navigation/navigation'
import { createSurroundings } from '../../page.fixture'
import { FreeCredits } from './free-credits'
import { describeReferral, getReferralStatus, nudgeTime } from './referral-status'

/**
 * Each row below overrides only what it is about.
 */
const friend = { wordsUsed: 0, referredAt: null, referralRewardGrantedAt: null }

// With no words used 500 are left, which round up to 2 minutes. With 300 used the remaining 200
// make 1 minute, and with 800 the rest is held at 0 instead of going negative. The dates are at
// noon without a zone, so they are read as local time and keep their day wherever the test runs.
it.each([
  [friend, '2 min left'],
  [{ ...friend, wordsUsed: 300 }, '1 min left'],
  [{ ...friend, wordsUsed: 800 }, '0 sec left'],
  [{ ...friend, referredAt: '2025-03-05T12:00:00' }, '2 min left'],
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
  // 500 - 215 leaves 285 words, which still fit into one minute.
  expect(getReferralStatus({ wordsUsed: 215, referralRewardGrantedAt: null })).toBe('1 min left')
})

it('keeps an address that is being typed while somebody looks who was invited before', async () => {
  const flag = { key: 'referralProgram', description: '', enabled: true, updatedAt: null }
  localStorage.setItem('wembrix.referralProgramFlag', JSON.stringify(flag))
  const apiFetch = replyData([{ uid: 'a', name: '🦊 Fox', email: 'fox@example.com' }])
  const wrapper = createSurroundings({ token: 'ada', apiFetch })
  render(<FreeCredits pillLayoutId="pill" disabled={false} />, { wrapper })
  act(openFreeCreditsModal)
  // Looks the field up anew each time, because changing tabs may replace the element.
  const field = () => screen.getByLabelText<HTMLInputElement>('Send invites')
  const open = (tab: string) => fireEvent.mouseDown(screen.getByRole('tab', { name: tab }))

  await screen.findByRole('tab', { name: 'Past referrals' })
  fireEvent.change(field(), { target: { value: 'owl@exam' } })
  open('Past referrals')
  // Matches only an element whose entire text is the fox, so a badge with a broken emoji would
  // fail here.
  screen.getByText('🦊')
  open('Refer')
  expect(field().value).toBe('owl@exam')
})
