// The core's credit balance as the window shows it. The window never changes it: what it spends is reported to
// the core, which answers with the new balance.

import {
  type CreditBalanceState,
  type CreditCharge,
  countWords,
  INITIAL_CREDIT_BALANCE_STATE,
} from '../../shared/credits/balance'
import { createStore } from '../api/store'

const balance = createStore<CreditBalanceState>(INITIAL_CREDIT_BALANCE_STATE)

export const useSidebarUsageState = balance.use
export const subscribeSidebarUsage = balance.subscribe
export const getSidebarUsageState = balance.get

const BALANCE_KEYS = Object.keys(INITIAL_CREDIT_BALANCE_STATE) as (keyof CreditBalanceState)[]

/** Keeps the same record for the same figures, because the core sends the balance also when nothing has changed. */
function resolveMirroredCreditBalance(
  current: CreditBalanceState,
  pushed: CreditBalanceState,
): CreditBalanceState {
  if (BALANCE_KEYS.every((key) => current[key] === pushed[key])) return current
  return Object.fromEntries(BALANCE_KEYS.map((key) => [key, pushed[key]])) as unknown as CreditBalanceState
}

export const applyMirroredSidebarUsage = (next: CreditBalanceState): void =>
  balance.set(resolveMirroredCreditBalance(balance.get(), next))

type WindowCharge = Pick<CreditCharge, 'rawTranscript' | 'billing'> & { mode?: CreditCharge['mode'] }

const toCreditDeductionInput = ({ rawTranscript, mode = null, billing }: WindowCharge) => ({
  rawWordCount: countWords(rawTranscript),
  mode,
  ...(billing && { billing }),
})

export function applySidebarUsageDeduction(charge: WindowCharge): void {
  void window.conveyor.dictationRuntime.applyCreditDeduction(toCreditDeductionInput(charge)).catch(() => {})
}
