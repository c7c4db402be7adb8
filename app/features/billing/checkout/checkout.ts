// Buying a pack: the backend opens a payment, the browser shows it, and its end is looked for from here. No card data
// ever comes near the application.

import type { AnalyticsProperties } from '../../../../shared/analytics/shared-properties'
import { type RuntimeClock, raceTimeout, sleep, type TimerHandle } from '../../../../shared/clock'
import { MINUTE_MS } from '../../../../shared/durations'
import type {
  BillingRecord,
  CreditPack,
  RazorpayPaymentSession,
  RazorpayReconcileResult,
} from '../../../api/billing/payments'
import { toUserMessage, UserFacingError } from '../../../api/errors'
import { createStore } from '../../../api/store'
import { isOpen, isPending, nameSettled, outcomeOf, type PaymentPage, readPages } from './payment-page'

export const CHECKOUT_FAILED_MESSAGE = "Couldn't open checkout. Please try again."
/** For so long after a press, further ones do nothing: a browser needs a moment to come forward. */
const BROWSER_OPENS_MS = 1500
/** A press waits no longer than this to learn what became of an earlier payment. */
const ANSWER_WITHIN_MS = 8000
/** For so long after a payment, the next press for the same pack may still be meant for that one. */
const JUST_PAID_MS = MINUTE_MS
/** For so long the window says that a payment has arrived. Then its user knows, and the next press buys more. */
export const TELL_MS = 8000

/** Some payments are confirmed at once, some after many minutes: they are looked for ever more rarely. */
const pauseAfter = (ms: number): number => Math.max(3000, ms / 40)

interface CheckoutState {
  isOpening: boolean
  /** Why the last attempt failed, in words for the user. */
  problem: string | null
}

/** Whether to pay for a pack once more, though an earlier payment for it may still go through. */
export interface SecondPayment {
  pack: CreditPack
  askedAt: number
}

interface CheckoutDeps {
  isPaymentEnabled: boolean
  createSession(pack: CreditPack): Promise<RazorpayPaymentSession | null>
  openPage(url: string): Promise<unknown>
  reconcile(): Promise<RazorpayReconcileResult | null>
  /** The user's last payments, with those that were refused; null when nobody can tell. */
  listPayments(): Promise<BillingRecord[] | null>
  /** Reads balance and bills again; after a payment the core has to do so, too. */
  refresh(isPaid: boolean): void
  /** Tells that a payment has arrived; to whoever presses for more, also that the next press buys it. */
  tellPaid(credits: number, how: { isPressed: boolean }): void
  /** Whether the window is there to be looked at. */
  isInUse(): boolean
  /** Whether the user looks at the window, and not at the browser in front of it. */
  isInFront(): boolean
  /** Whether they see there what the payment has changed. */
  isBalanceInSight(): boolean
  /** Calls back each time that the window gets the focus, until the function that it gives is called. */
  onReturn(listener: () => void): () => void
  /** The payment pages outlive the window, as they do in the browser. */
  recallPages(): unknown
  rememberPages(pages: readonly PaymentPage[]): void
  capture(event: string, properties: AnalyticsProperties): void
  clock: RuntimeClock
}

export type Checkout = ReturnType<typeof createCheckout>

/** Makes the checkout of a session. */
export function createCheckout(deps: CheckoutDeps) {
  const { isPaymentEnabled, createSession, openPage, capture, clock } = deps
  const state = createStore<CheckoutState>({ isOpening: false, problem: null })
  /** At most one for each pack. */
  let pages = readPages(deps.recallPages())
  const unpaid = () => pages.filter(({ isPaid }) => !isPaid)
  /** The last payment that was found, and until when a press for its pack may still be meant for it. */
  let lastPaid: { planCode: string; credits: number; at: number; meantUntil: number } | null = null
  let isWatching = false
  let lookingSince = 0
  let nextLook: TimerHandle | undefined

  function keep(next: PaymentPage[]): void {
    pages = next
    // After a sign-out nothing of the user may be stored again.
    if (isWatching) deps.rememberPages(pages)
  }

  /** Shows the payment page, and doesn't wait for the browser: some answer only when they are closed. */
  function show({ url }: PaymentPage): void {
    openPage(url).catch(() => state.set({ ...state.get(), problem: CHECKOUT_FAILED_MESSAGE }))
    lookOften()
  }

  async function open(pack: CreditPack, earlier: BillingRecord[] | null): Promise<void> {
    const session = await createSession(pack)
    if (!session) throw new UserFacingError(CHECKOUT_FAILED_MESSAGE)
    const page: PaymentPage = {
      pack,
      url: session.checkoutUrl,
      openedAt: clock.now(),
      earlierPayments: earlier && nameSettled(earlier),
      isSpent: false,
      isPaid: false,
    }
    keep([...pages.filter(({ pack: { planCode } }) => planCode !== pack.planCode), page])
    capture('checkout_started', {
      plan_code: pack.planCode,
      amount_inr: pack.amountInr,
      credits: pack.credits,
      pack_label: pack.label,
      source: 'account_top_up',
    })
    show(page)
  }

  /** Finds out what became of the payment pages. It gives the user's last payments, or null when nobody can tell. */
  async function look(): Promise<BillingRecord[] | null> {
    const settled = await deps.reconcile().catch(() => null)
    const payments = await deps.listPayments().catch(() => null)
    let isPaid = Boolean(settled?.paid)
    for (const page of unpaid()) {
      if (outcomeOf(page, payments, settled) !== 'paid') continue
      page.isPaid = isPaid = true
      const { planCode, label, amountInr, credits } = page.pack
      const at = clock.now()
      lastPaid = { planCode, credits, at, meantUntil: at + JUST_PAID_MS }
      capture('checkout_completed', {
        pack_label: label,
        plan_code: planCode,
        amount_inr: amountInr,
        credits_purchased: credits,
        payments_settled: 1,
      })
    }
    keep(pages.filter((page) => page.isPaid || isOpen(page, clock.now())))
    deps.refresh(isPaid)
    return payments
  }

  /** Tells of each payment once, when the user is there to read it. Where they see their balance, that tells them. */
  function tellArrived(): void {
    const credits = pages.reduce((sum, { isPaid, pack }) => sum + (isPaid ? pack.credits : 0), 0)
    if (credits === 0 || !isWatching || !deps.isInFront()) return
    keep(unpaid())
    if (deps.isBalanceInSight()) return
    deps.tellPaid(credits, { isPressed: false })
    if (lastPaid) lastPaid.meantUntil = clock.now() + TELL_MS
  }

  function lookAfter(ms: number): void {
    clock.clearTimeout(nextLook)
    nextLook = clock.setTimeout(async () => {
      // The looking begins again when the window gets the focus.
      if (!deps.isInUse()) return
      if (unpaid().length > 0) await look()
      tellArrived()
      if (isWatching && unpaid().length > 0) lookAfter(pauseAfter(clock.now() - lookingSince))
    }, ms)
  }

  /** Begins to look for payments anew: often at first, then ever more rarely. */
  function lookOften(ms = pauseAfter(0)): void {
    lookingSince = clock.now()
    lookAfter(ms)
  }

  /**
   * A page that is open for the pack is shown once more: a second one could be paid a second time. The press after that
   * opens a new one, since the old one may have been closed. It asks first, unless the old payment was refused.
   */
  async function press(pack: CreditPack, agreed?: SecondPayment): Promise<SecondPayment | null> {
    const pressedAt = agreed?.askedAt ?? clock.now()
    const answer = unpaid().length > 0 ? look() : deps.listPayments().catch(() => null)
    const payments = await raceTimeout(clock, answer, ANSWER_WITHIN_MS, null)
    const isNews = lastPaid && lastPaid.at >= pressedAt
    const isSame = lastPaid?.planCode === pack.planCode && pressedAt < lastPaid.meantUntil
    if (lastPaid && (isNews || isSame)) {
      deps.tellPaid(lastPaid.credits, { isPressed: true })
      lastPaid = null
      keep(unpaid())
      return null
    }
    const page = unpaid().find(({ pack: { planCode } }) => planCode === pack.planCode)
    const isUnsettled = page && outcomeOf(page, payments, null) !== 'refused'
    if (isUnsettled && !page.isSpent) {
      page.isSpent = true
      keep(pages)
      show(page)
    } else {
      const now = clock.now()
      if (!agreed && (isUnsettled || isPending(pack, payments, now))) return { pack, askedAt: now }
      await open(pack, payments)
    }
    await sleep(clock, BROWSER_OPENS_MS)
    return null
  }

  return {
    useState: state.use,
    getState: state.get,
    /** Looks for payments, whatever the window shows, until the function that it gives is called. */
    watch(): () => void {
      isWatching = true
      const lookAtOnce = () => lookOften(0)
      const stop = deps.onReturn(lookAtOnce)
      lookAtOnce()
      return () => {
        isWatching = false
        stop()
        clock.clearTimeout(nextLook)
      }
    },
    /**
     * Buys one pack at a time: a second click does nothing while a checkout is opening, whichever button it was on. It
     * gives a question back when the user has to agree first.
     */
    async buy(pack: CreditPack, agreed?: SecondPayment): Promise<SecondPayment | null> {
      if (!isPaymentEnabled || state.get().isOpening) return null
      state.set({ isOpening: true, problem: null })
      try {
        return await press(pack, agreed)
      } catch (error) {
        state.set({ ...state.get(), problem: toUserMessage(error, CHECKOUT_FAILED_MESSAGE) })
        return null
      } finally {
        state.set({ ...state.get(), isOpening: false })
      }
    },
  }
}
