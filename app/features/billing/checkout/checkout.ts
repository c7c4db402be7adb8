// Buying a pack: the backend opens a payment, the browser shows it, and whoever comes back has it settled. No card
// data ever comes near the application.

import type { AnalyticsProperties } from '../../../../shared/analytics/shared-properties'
import type { RuntimeClock, TimerHandle } from '../../../../shared/clock'
import { MINUTE_MS } from '../../../../shared/durations'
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
/** Whoever has not paid by then no longer has the page open, or it has expired. */
const CHECKOUT_LIFE_MS = 30 * MINUTE_MS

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
  /** Calls back each time that the window gets the focus, until that is ended. */
  onReturn(listener: () => void): () => void
  capture(event: string, properties: AnalyticsProperties): void
  clock: RuntimeClock
}

/** A page in the browser on which somebody can pay. */
interface OpenCheckout {
  pack: CreditPack
  url: string
  openedAt: number
  stopWaiting(): void
}

export type Checkout = ReturnType<typeof createCheckout>

/** One for each session: it goes on when the page is left from which it was opened. */
export function createCheckout(deps: CheckoutDeps) {
  const { isPaymentEnabled, createSession, openPage, reconcile, refresh, onReturn, capture, clock } = deps
  const state = createStore<CheckoutState>({ isOpening: false, problem: null })
  let opened: OpenCheckout | null = null
  let looks: TimerHandle[] = []

  function forget(): void {
    opened?.stopWaiting()
    opened = null
  }

  /** Not awaited: some browsers answer only when they are closed. */
  function show(url: string): void {
    openPage(url).catch(() => state.set({ ...state.get(), problem: CHECKOUT_FAILED_MESSAGE }))
  }

  async function open(pack: CreditPack): Promise<string | null> {
    const session = await createSession(pack)
    if (!session) return CHECKOUT_FAILED_MESSAGE
    forget()
    opened = {
      pack,
      url: session.checkoutUrl,
      openedAt: clock.now(),
      stopWaiting: onReturn(lookForPayment),
    }
    capture('checkout_started', {
      plan_code: pack.planCode,
      amount_inr: pack.amountInr,
      credits: pack.credits,
      pack_label: pack.label,
      source: 'account_top_up',
    })
    show(session.checkoutUrl)
    void refresh('on return')
    return null
  }

  async function settle(): Promise<void> {
    const result = await reconcile().catch(() => null)
    if (result && result.paid > 0) {
      const pack = opened?.pack
      forget()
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
    if (opened) void refresh('on return')
  }

  /** People look back before they have paid, too: each return counts until then. */
  function lookForPayment(): void {
    for (const look of looks) clock.clearTimeout(look)
    looks = RECONCILE_AFTER_MS.map((ms) => clock.setTimeout(() => void settle(), ms))
    if (opened && clock.now() - opened.openedAt > CHECKOUT_LIFE_MS) forget()
  }

  /** A second page for the same pack could be paid a second time. */
  async function showAgain(pack: CreditPack): Promise<boolean> {
    if (opened?.pack.planCode !== pack.planCode) return false
    await settle()
    if (!opened || clock.now() - opened.openedAt > CHECKOUT_LIFE_MS) return false
    show(opened.url)
    return true
  }

  return {
    useState: state.use,
    getState: state.get,
    /** One at a time: a second click finds the first still at it, whichever button it was on. */
    async buy(pack: CreditPack): Promise<void> {
      if (!isPaymentEnabled || state.get().isOpening) return
      state.set({ isOpening: true, problem: null })
      const problem = await showAgain(pack)
        .then((isShown) => (isShown ? null : open(pack)))
        .catch((error) => toUserMessage(error, CHECKOUT_FAILED_MESSAGE))
      state.set({ isOpening: false, problem: problem ?? state.get().problem })
    },
  }
}
