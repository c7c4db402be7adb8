import { expect, it } from 'vitest'
import { INITIAL_CREDIT_BALANCE_STATE, talkTimeLeft } from './balance'

it.each([
  ['free talk time and a wallet', { dailyRemaining: 300, walletCredits: 2850 }, 600, 120],
  ['a wallet alone, at the price of the mode', { dailyRemaining: 0, walletCredits: 2850 }, 600, 1140],
  ['a wallet with a debt', { dailyRemaining: 0, walletCredits: 385, overdrawnBy: 100 }, 60, 114],
  ['a debt alone', { dailyRemaining: 0, walletCredits: 0, overdrawnBy: 100 }, 0, 0],
])('knows what is left in Pro and in Basic of %s', (_, balance, pro, basic) => {
  const state = { ...INITIAL_CREDIT_BALANCE_STATE, ...balance }
  expect([talkTimeLeft(state, 'pro'), talkTimeLeft(state, 'everyday')]).toEqual([pro, basic])
})
