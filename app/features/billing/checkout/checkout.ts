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
/**
 * How long after the user's return to the window the backend is asked for the payment, of which it may hear a moment
 * later.
 */
const RECONCILE_AFTER_MS = [0, 3000, 8000, 15_000]
/** How long a payment page is waited for. Whoever has not paid by then has closed it, or it has expired. */
const CHECKOUT_LIFE_MS = 30 * MINUTE_MS

interface CheckoutState {
  isOpening: boolean
  /** Why the last attempt failed, in words for the user. */
  problem: string | null
}

interface CheckoutDeps {
  isPaymentEnabled: boolean
  createSession(pack: CreditPack): Promise<RazorpayPaymentSession | null>
  openPage(url: string): Promise<unknown>
  reconcile(): Promise<RazorpayReconcileResult | null>
  /** Tells how many payments the user has made so far, with those that were refused; null when nobody can tell. */
  countPayments(): Promise<number | null>
  /** Reads balance and bills again: at once, or when the window gets the focus the next time. */
  refresh(when: 'now' | 'on return'): Promise<unknown>
  /** Calls back each time that the window gets the focus, until the function that it gives is called. */
  onReturn(listener: () => void): () => void
  capture(event: string, properties: AnalyticsProperties): void
  clock: RuntimeClock
}

/** A page in the browser on which somebody can pay. */
interface OpenCheckout {
  pack: CreditPack
  url: string
  openedAt: number
  paymentsBefore: Promise<number | null>
  stopWaiting(): void
}

export type Checkout = ReturnType<typeof createCheckout>

/** Makes the checkout of a session. It goes on when the user leaves the page from which it was opened. */
export function createCheckout(deps: CheckoutDeps) {
  const { isPaymentEnabled, createSession, openPage, reconcile, refresh, onReturn, capture, clock } = deps
  const countPayments = () => deps.countPayments().catch(() => null)
  const state = createStore<CheckoutState>({ isOpening: false, problem: null })
  let opened: OpenCheckout | null = null
  let looks: TimerHandle[] = []

  function forget(): void {
    opened?.stopWaiting()
    opened = null
  }

  /** Opens the payment page. Nobody waits for the browser, for some answer only when they are closed. */
  function show(url: string): void {
    openPage(url).catch(() => state.set({ ...state.get(), problem: CHECKOUT_FAILED_MESSAGE }))
  }

  async function open(pack: CreditPack): Promise<string | null> {
    const paymentsBefore = countPayments()
    const session = await createSession(pack)
    if (!session) return CHECKOUT_FAILED_MESSAGE
    forget()
    opened = {
      pack,
      url: session.checkoutUrl,
      openedAt: clock.now(),
      paymentsBefore,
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
    // The pack is not paid yet, or the backend does not know of it: that may have changed when the user comes back the
    // next time.
    if (opened) void refresh('on return')
  }

  /** Looks for the payment after each return to the window: people look back before they have paid, too. */
  function lookForPayment(): void {
    for (const look of looks) clock.clearTimeout(look)
    looks = RECONCILE_AFTER_MS.map((ms) => clock.setTimeout(() => void settle(), ms))
    if (opened && clock.now() - opened.openedAt > CHECKOUT_LIFE_MS) forget()
  }

  /** Shows the page again that is open for this pack already. A second page could be paid a second time. */
  async function showAgain(pack: CreditPack): Promise<boolean> {
    if (opened?.pack.planCode !== pack.planCode) return false
    await settle()
    const [before, payments] = await Promise.all([opened?.paymentsBefore, countPayments()])
    if (!opened || clock.now() - opened.openedAt > CHECKOUT_LIFE_MS) return false
    // A page takes one payment, also when that was refused.
    if ((payments ?? 0) > (before ?? Number.POSITIVE_INFINITY)) return false
    show(opened.url)
    return true
  }

  return {
    useState: state.use,
    getState: state.get,
    /**
     * Buys one pack at a time: a second click does nothing while a checkout is opening, whichever button it was on.
     */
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
