// Buying a pack: the backend opens a payment, the browser shows it, and whoever comes back has it settled. No card
// data ever comes near the application.

import type { AnalyticsProperties } from '../../../../shared/analytics/shared-properties'
import type { RuntimeClock, TimerHandle } from '../../../../shared/clock'
import type {
  CreditPack,
  RazorpayPaymentSession,
  RazorpayReconcileResult,
} from '../../../api/billing/payments'
import { toUserMessage } from '../../../api/errors'
import { createStore } from '../../../api/store'

export const CHECKOUT_FAILED_MESSAGE = "Couldn't open checkout. Please try again."
/** After the return. A payment may need a moment until the backend hears of it. */
const RECONCILE_AFTER_MS = [0, 3000, 8000, 15_000]

export interface CheckoutState {
  isOpening: boolean
  /** Why the last attempt failed. */
  problem: string | null
}

interface CheckoutDeps {
  isPaymentEnabled: boolean
  createSession(pack: CreditPack): Promise<RazorpayPaymentSession | null>
  openPage(url: string): Promise<unknown>
  reconcile(): Promise<RazorpayReconcileResult | null>
  /** Reads balance and bills again: at once, or when the window gets the focus the next time. */
  refresh(when: 'now' | 'on return'): Promise<unknown>
  capture(event: string, properties: AnalyticsProperties): void
  clock: RuntimeClock
}

export function createCheckout(deps: CheckoutDeps) {
  const { isPaymentEnabled, createSession, openPage, reconcile, refresh, capture, clock } = deps
  const state = createStore<CheckoutState>({ isOpening: false, problem: null })
  let lastPack: CreditPack | null = null
  let isAwaitingReturn = false
  let timers: TimerHandle[] = []

  async function open(pack: CreditPack): Promise<string | null> {
    const session = await createSession(pack)
    if (!session) return CHECKOUT_FAILED_MESSAGE
    lastPack = pack
    capture('checkout_started', {
      plan_code: pack.planCode,
      amount_inr: pack.amountInr,
      credits: pack.credits,
      pack_label: pack.label,
      source: 'account_top_up',
    })
    // Not awaited: some browsers answer only when they are closed.
    openPage(session.checkoutUrl).catch(() => state.set({ ...state.get(), problem: CHECKOUT_FAILED_MESSAGE }))
    isAwaitingReturn = true
    void refresh('on return')
    return null
  }

  async function settle(): Promise<void> {
    const result = await reconcile().catch(() => null)
    if (result && result.paid > 0) {
      const pack = lastPack
      lastPack = null
      capture('checkout_completed', {
        pack_label: pack?.label,
        plan_code: pack?.planCode,
        amount_inr: pack?.amountInr,
        credits_purchased: result.creditsAdded,
        payments_settled: result.paid,
      })
    }
    await refresh('now')
    // Not paid yet, or the backend does not know: it may be otherwise when they come back once more.
    if (lastPack) void refresh('on return')
  }

  return {
    useState: state.use,
    getState: state.get,
    /** One at a time: a second click finds the first still at it, whichever button it was on. */
    async buy(pack: CreditPack): Promise<void> {
      if (!isPaymentEnabled || state.get().isOpening) return
      state.set({ isOpening: true, problem: null })
      const problem = await open(pack).catch((error) => toUserMessage(error, CHECKOUT_FAILED_MESSAGE))
      state.set({ isOpening: false, problem: problem ?? state.get().problem })
    },
    /** The window has the focus again. */
    onFocus(): void {
      if (!isAwaitingReturn) return
      isAwaitingReturn = false
      timers.push(...RECONCILE_AFTER_MS.map((ms) => clock.setTimeout(() => void settle(), ms)))
    },
    /** Calls that have not begun are left out. */
    stop(): void {
      for (const timer of timers) clock.clearTimeout(timer)
      timers = []
    },
  }
}
