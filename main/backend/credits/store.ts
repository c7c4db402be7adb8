/*
 * Keeps one credit state and funnels each change through commit, which swaps the state, reports
 * the differences to analytics and wakes the subscribers. The arithmetic lives in the shared
 * balance functions: they get the current state, and what they return becomes the next one.
 * Charges, refusals and usage records each arrive under their own change type.
 */
import { createListeners } from '../../../platform/listeners'
import type { Usage } from '../../../shared/account/usage'
import {
  applyCreditBalanceDeduction,
  type CreditBalanceState,
  type CreditChangeType,
  type CreditCharge,
  diffCreditBalance,
  estimateCreditsCharge,
  forceCreditBalanceExhausted,
  INITIAL_CREDIT_BALANCE_STATE,
  isCostBilledCharge,
  seedCreditBalance,
} from '../../../shared/credits/balance'

interface CreditBalanceStoreDeps {
  analytics: { capture(event: string, properties: Record<string, unknown>): void }
  /** Called after a charge whose price only the backend knows for sure. */
  onCostBilledSpend(): void
}

export type CreditBalanceStore = ReturnType<typeof createCreditBalanceStore>

/** The core's running estimate of the account's credits, corrected by each usage record that arrives. */
export function createCreditBalanceStore({ analytics, onCostBilledSpend }: CreditBalanceStoreDeps) {
  let state = INITIAL_CREDIT_BALANCE_STATE
  const changed = createListeners<[CreditBalanceState]>()

  function commit(type: CreditChangeType | null, next: CreditBalanceState): void {
    // Compared by identity: a balance function that hands back the same object causes neither an
    // event nor a wake-up.
    if (next === state) return
    // The difference needs both states, so it is taken before the old one is replaced. A null
    // type, as from reset, yields no analytics events, yet subscribers are still told.
    const changes = type ? diffCreditBalance(type, state, next) : []
    state = next
    for (const change of changes) analytics.capture('credit_balance_changed', { ...change })
    changed.emit(state)
  }

  function applyDeduction(charge: CreditCharge): void {
    commit('spend', applyCreditBalanceDeduction(state, charge))
    // Looks at the state after the charge has gone in; until the state is initialized, the
    // callback is not called.
    if (state.initialized && isCostBilledCharge(charge)) onCostBilledSpend()
  }

  return {
    getState: () => state,
    subscribe: changed.add,
    applyDeduction,
    applyDeductionByWordCount({
      rawWordCount,
      ...charge
    }: Omit<CreditCharge, 'rawTranscript'> & { rawWordCount: number }) {
      // Builds filler text with the wanted number of words, so that a count takes the same path as
      // a real transcript: 3 becomes "w w w" and 0 an empty string. A negative or fractional count
      // makes Array throw.
      applyDeduction({ ...charge, rawTranscript: Array(rawWordCount).fill('w').join(' ') })
    },
    forceExhausted: (balance: number | null) => commit('denied', forceCreditBalanceExhausted(state, balance)),
    estimateCharge: estimateCreditsCharge,
    seed(usage: Usage | null | undefined) {
      if (usage) commit('sync', seedCreditBalance(state, usage))
    },
    reset: () => commit(null, INITIAL_CREDIT_BALANCE_STATE),
  }
}
