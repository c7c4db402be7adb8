/*
 * Checks the credit rules from the raw balance up to what the user is told: tiers, the length of a
 * take, the wording of cards and the timing of nudges. The functions under test keep no state, so
 * the tests pass in balances and latches and look at what comes back. The nudge test carries the
 * latches from one call to the next, as a caller has to.
 */
import { expect, test } from 'vitest'
import { INITIAL_CREDIT_BALANCE_STATE } from '../../../shared/credits/balance'
import type { CreditBalanceState } from '../../ipc/schemas'
import { buildLowCreditsCard, buildNegativeCreditsFooter, resolveOutOfCreditsCard } from './cards'
import { decideCreditsNudge } from './nudge'
import { creditsTierFor, resolveSessionCreditBudgetMs, signedCreditsFrom } from './tiers'

/**
 * Marked as initialized, because an uninitialized balance ends the budget and nudge functions
 * early with null.
 */
const balance = (walletCredits: number, rest: Partial<CreditBalanceState> = {}): CreditBalanceState => ({
  ...INITIAL_CREDIT_BALANCE_STATE,
  initialized: true,
  walletCredits,
  ...rest,
})

test('the wallet names the tier, an overdraft above all', () => {
  // The upper bounds are exclusive: 300 has no tier and 100 still belongs to tier 300, while zero
  // and below share tier 0.
  expect([300, 299, 100, 99, 0, -5].map(creditsTierFor)).toEqual([null, 300, 300, 100, 0, 0])
  expect(signedCreditsFrom(500, 20)).toBe(-20)
  expect(signedCreditsFrom(-30, 20)).toBe(-30)
})

test('a Pro take lasts as long as the wallet pays, and two minutes more', () => {
  // 285 credits pay for one Pro minute; with two minutes of grace that makes 3 × 60,000 ms. A
  // wallet of -9 counts as zero and leaves the grace alone.
  expect(resolveSessionCreditBudgetMs('soniox', balance(285))).toBe(180_000)
  expect(resolveSessionCreditBudgetMs('soniox', balance(-9))).toBe(120_000)
  expect(resolveSessionCreditBudgetMs('macos-speech', balance(285))).toBeNull()
  expect(resolveSessionCreditBudgetMs('soniox', INITIAL_CREDIT_BALANCE_STATE)).toBeNull()
})

test('cards tell credits as talk time', () => {
  expect(buildLowCreditsCard(300, 250, null, 'macos-speech').creditsNote).toBe('1 min of talk time left')
  expect(buildLowCreditsCard(300, 250, null, 'soniox').creditsNote).toBe('52 sec of talk time left')
  expect(buildNegativeCreditsFooter(570, false, null)).toBe("You're 2 min overdrawn. Dictation paused.")
})

// The last column depends on the mode and on Basic being available, not on the overdraft. An
// undefined variant stands for no card at all.
test.each([
  ['Pro, Basic is left', true, 'soniox', 0, 'everyday', true],
  ['Basic, Basic is left', true, 'macos-speech', 0, undefined, false],
  ['Pro, nothing is left', false, 'soniox', 0, 'out', false],
  ['Pro, overdrawn', true, 'soniox', 12, 'negative', true],
  ['Basic, overdrawn', true, 'local', 12, 'negative', false],
] as const)('refused in %s', (_, everydayAvailable, effectiveMode, usageOverdrawnCredits, variant, drop) => {
  const outcome = resolveOutOfCreditsCard({
    everydayAvailable,
    usageOverdrawnCredits,
    balance: balance(0),
    effectiveMode,
  })
  expect([outcome.card?.creditsVariant, outcome.dropToEveryday]).toEqual([variant, drop])
})

test('each tier is announced once on the way down, and again after a top-up', () => {
  let latches = { tier: null as number | null, freeCreditsOut: false }
  const charge = (credits: number, armed = true) => {
    const decision = decideCreditsNudge({
      balance: balance(credits),
      effectiveMode: 'soniox',
      latches,
      armed,
    })
    const { pending } = decision
    // The returned latches don't yet hold the tier in pending. It is latched here, as if the nudge
    // had been shown; without this, 240 would announce tier 300 again.
    latches = pending?.kind === 'tier' ? { ...decision.latches, tier: pending.tier } : decision.latches
    return pending?.kind === 'tier' ? pending.tier : pending
  }
  expect([250, 240, 90, 0].map((credits) => charge(credits))).toEqual([300, null, 100, 0])
  // A rise clears the latch even when nothing is armed. The unarmed 250 then neither announces nor
  // latches tier 300, so the armed one after it still can.
  expect(charge(1000, false)).toBeNull()
  expect(latches.tier).toBeNull()
  expect(charge(250, false)).toBeNull()
  expect(charge(250)).toBe(300)
})

test('the end of the free pool is announced once for each time it runs out', () => {
  const decide = (dailyRemaining: number, freeCreditsOut: boolean) =>
    decideCreditsNudge({
      balance: balance(50, { dailyRemaining }),
      effectiveMode: 'macos-speech',
      latches: { tier: 100, freeCreditsOut },
      armed: true,
    })
  // Tier 100 is already latched and 50 credits fall in it, so the free pool is the one thing left
  // to announce.
  expect(decide(0, false).pending).toEqual({ kind: 'free-out' })
  expect(decide(0, true).pending).toBeNull()
  expect(decide(10, true).latches.freeCreditsOut).toBe(false)
})
