/*
 * Checks the running notice of incoming credits and the wallet computed from usage, calling both
 * functions directly without rendering React.
 */
import { expect, it } from 'vitest'
import { parseUsage } from '../../../../shared/account/usage'
import { followBalance, UNKNOWN_BALANCE } from './balance-changes'
import { resolveWalletMeter } from './meter'

it('adds up what comes in, and says nothing of the first balance or a fall', () => {
  let seen = UNKNOWN_BALANCE
  // Each call starts from the previous result: 500 sets the base, 800 brings 300, 900 adds 100 to
  // make 400, and 700 keeps that 400 but turns the direction.
  const after = (balance: number) => {
    seen = followBalance(seen, balance)
    return [seen.notice?.amount, seen.direction]
  }
  expect([500, 800, 900, 700].map(after)).toEqual([
    [undefined, 'up'],
    [300, 'up'],
    [400, 'up'],
    [400, 'down'],
  ])
  // toBe compares identity, since the hook sets state whenever it gets a different object.
  expect(followBalance(seen, 700)).toBe(seen)
})

it('reads an overdrawn wallet as overdrawn, and adds no pool twice', () => {
  // The trial's 100 less the 300 owed gives -200; the outer balance of 100 must not be counted
  // again.
  const billing = { daily: {}, trial: { balance: 100 }, credits: { balance: 0, rawBalance: -300 } }
  expect(resolveWalletMeter(parseUsage({ billing, credits: { balance: 100 } }), 'pro')).toMatchObject({
    balance: 100,
    signedBalance: -200,
    secondsPerCredit: null,
  })
  expect(resolveWalletMeter(undefined, 'pro').isLoaded).toBe(false)
})
