/*
 * Checks what a dictation costs and how the credit store takes that cost from trial, paid and
 * daily credits. Most tests seed a store through the real usage parser, apply a charge or a
 * refusal, and compare the resulting state with the analytics events. The expected numbers show
 * the order in which the pools are drawn on and what happens at their limits.
 */
import { describe, expect, it, vi } from 'vitest'
import { parseUsage } from '../../../shared/account/usage'
import {
  type CreditCharge,
  estimateCreditsCharge,
  INITIAL_CREDIT_BALANCE_STATE,
} from '../../../shared/credits/balance'
import { createCreditBalanceStore } from './store'

const words = (count: number) => Array(count).fill('word').join(' ')
const usage = (trial: number, paid: object, daily: number) =>
  parseUsage({
    billing: { trial: { balance: trial }, credits: paid, daily: { limit: 2000, remaining: daily } },
  })

/**
 * By default there are no trial or paid credits and the day is full. The store is seeded before it
 * is returned, since charges before the first balance are ignored.
 */
function storeWith(trial = 0, paid: object = {}, daily = 2000) {
  const capture = vi.fn()
  const onCostBilledSpend = vi.fn()
  const store = createCreditBalanceStore({ analytics: { capture }, onCostBilledSpend })
  store.seed(usage(trial, paid, daily))
  return {
    store,
    capture,
    onCostBilledSpend,
    // Keeps only pool, kind and signed amount of each event, in the order of capture; the event's
    // name is skipped.
    events: () => capture.mock.calls.map(([, change]) => [change.pool, change.change_type, change.amount]),
  }
}

// The Pro rows fit 1.9 credits a word, rounded up, with a minimum of 20: 10 words make 19 and cost
// 20, 11 make 20.9 and cost 21. The prompt row rounds 3.5 up to 4. No words cost nothing, so the
// minimum doesn't apply to them.
it.each<[string, number, CreditCharge['mode'], CreditCharge['billing'], number]>([
  ['a short Pro take costs the minimum', 10, 'soniox', undefined, 20],
  ['a Pro take is rounded up', 11, 'soniox', undefined, 21],
  ['a long Pro take', 100, 'soniox', undefined, 190],
  ['a short Basic take costs the minimum', 3, 'macos-speech', undefined, 15],
  ['a long Basic take', 100, 'local', undefined, 100],
  ['half a credit a word for a prompt', 7, null, 'prompt_enhance', 4],
  ['a style has one price', 900, 'soniox', 'post_processing', 15],
  ['a command costs the minimum', 900, 'macos-speech', 'voice_command', 15],
  ['nothing said costs nothing', 0, 'soniox', 'voice_command', 0],
])('%s', (_, count, mode, billing, cost) => {
  expect(estimateCreditsCharge({ rawTranscript: words(count), mode, billing })).toBe(cost)
})

describe('a charge', () => {
  it('is ignored before the balance is known', () => {
    const listener = vi.fn()
    const store = createCreditBalanceStore({ analytics: { capture: vi.fn() }, onCostBilledSpend: vi.fn() })
    store.subscribe(listener)
    store.applyDeduction({ rawTranscript: 'a', mode: 'soniox' })
    expect(listener).not.toHaveBeenCalled()
    // `toBe` compares identity: an ignored charge must leave the very same state object.
    expect(store.getState()).toBe(INITIAL_CREDIT_BALANCE_STATE)
  })

  it('takes trial credits first and never overdraws', () => {
    const { store, events } = storeWith(5, { balance: 10 })
    // Ten Pro words cost 20, but only 5 + 10 = 15 are there. Both pools stop at zero, and the
    // event reports the 15 actually taken, not the price. The daily credits don't step in for a
    // Pro take.
    store.applyDeduction({ rawTranscript: words(10), mode: 'soniox' })
    expect(store.getState()).toMatchObject({
      trialCredits: 0,
      paidCredits: 0,
      walletCredits: 0,
      isOverdrawn: false,
      hasProEligibleCredits: false,
      dailyRemaining: 2000,
    })
    expect(events()).toEqual([['pro', 'spend', -15]])
  })

  it('of Basic flows over from the day into the wallet', () => {
    const { store, events } = storeWith(0, { balance: 100 }, 10)
    // The cost is 30: the day gives its last 10, and the paid credits give the other 20, going
    // from 100 to 80. Each pool has its own event, the wallet's first.
    store.applyDeductionByWordCount({ rawWordCount: 30, mode: 'macos-speech' })
    expect(store.getState()).toMatchObject({ dailyRemaining: 0, paidCredits: 80 })
    expect(events()).toEqual([
      ['pro', 'spend', -20],
      ['everyday', 'spend', -10],
    ])
  })

  it('for a style comes from the day even in Pro, and asks for the true balance', () => {
    const { store, onCostBilledSpend } = storeWith(50)
    // A style costs a flat 15 whatever the length, so the day goes from 2000 to 1985 and the trial
    // credits stay at 50.
    store.applyDeduction({ rawTranscript: 'a', mode: 'soniox', billing: 'post_processing' })
    expect(store.getState()).toMatchObject({ dailyRemaining: 1985, trialCredits: 50 })
    expect(onCostBilledSpend).toHaveBeenCalledOnce()
  })
})

describe('the balance', () => {
  it('is empty after a refusal, and stays overdrawn until the backend says otherwise', () => {
    const { store, events } = storeWith(300)
    // The refusal takes the wallet from 300 to -30, hence the event of -330. The charge after it
    // changes nothing and adds no event. The new balance then counts from the debt: 5000 - (-30) =
    // 5030.
    store.forceExhausted(-30)
    store.applyDeduction({ rawTranscript: 'a', mode: 'soniox' })
    expect(store.getState()).toMatchObject({ trialCredits: 0, paidCredits: -30, isOverdrawn: true })
    store.seed(usage(0, { balance: 5000 }, 2000))
    expect(events()).toEqual([
      ['pro', 'denied', -330],
      ['pro', 'refill', 5030],
    ])
  })

  it('keeps paid credits when the refusal names no balance', () => {
    const { store } = storeWith(10, { balance: 50 })
    store.forceExhausted(null)
    // The 10 trial credits are gone, leaving a wallet of just the 50 paid ones.
    expect(store.getState()).toMatchObject({ walletCredits: 50, hasProEligibleCredits: true })
  })

  it('of an overdrawn account pays for no Pro take', () => {
    // The debt shows in `isOverdrawn`, while the wallet's total stays at zero rather than going
    // negative.
    const { store } = storeWith(0, { balance: 0, overdrawnBy: 120 })
    expect(store.getState()).toMatchObject({
      walletCredits: 0,
      isOverdrawn: true,
      hasProEligibleCredits: false,
    })
  })

  it('has a daily limit even where the backend names none', () => {
    const { store } = storeWith()
    // A limit of 0 counts as none, and the larger remainder of 3000 takes its place. Without any
    // daily figures, as in the second seed, the limit is 2000 and nothing remains of the day.
    store.seed(parseUsage({ billing: { daily: { limit: 0, remaining: 3000 } } }))
    expect(store.getState()).toMatchObject({ dailyLimit: 3000, dailyRemaining: 3000 })
    store.seed(parseUsage({ credits: { balance: 7 } }))
    expect(store.getState()).toMatchObject({ dailyLimit: 2000, dailyRemaining: 0, walletCredits: 7 })
  })

  it('starts over without an event after a sign-out', () => {
    const { store, capture } = storeWith(10)
    store.reset()
    expect(store.getState()).toBe(INITIAL_CREDIT_BALANCE_STATE)
    // Holds for the first seed too: neither learning of the 10 trial credits nor dropping them
    // counts as a refill or a spend.
    expect(capture).not.toHaveBeenCalled()
  })
})
