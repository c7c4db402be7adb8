// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../../../shared/clock'
import type { CreditPack, RazorpayReconcileResult } from '../../../api/billing/payments'
import { UserFacingError } from '../../../api/errors'
import { CHECKOUT_FAILED_MESSAGE, createCheckout } from './checkout'

const growth = { planCode: 'growth', label: 'Growth pack', amountInr: 99, credits: 12_000 } as CreditPack
const pro = { ...growth, planCode: 'pro' }
const session = { checkoutUrl: 'https://pay.example/c' }
const nothing: RazorpayReconcileResult = { paid: 0, creditsAdded: 0 }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function setUp(isPaymentEnabled = true) {
  const returned = new Set<() => void>()
  const deps = {
    isPaymentEnabled,
    createSession: vi.fn(async (): Promise<typeof session | null> => session),
    openPage: vi.fn(async () => {}),
    reconcile: vi.fn(async (): Promise<RazorpayReconcileResult | null> => nothing),
    countPayments: vi.fn(async (): Promise<number | null> => 3),
    refresh: vi.fn(async (_when: 'now' | 'on return') => {}),
    onReturn(listener: () => void) {
      returned.add(listener)
      return () => void returned.delete(listener)
    },
    capture: vi.fn(),
    clock: createRuntimeClock(),
  }
  const checkout = createCheckout(deps)
  const completed = () => deps.capture.mock.calls.filter(([event]) => event === 'checkout_completed')
  const refreshes = () => deps.refresh.mock.calls.map(([when]) => when)
  async function comeBack(): Promise<void> {
    for (const look of returned) look()
    await vi.advanceTimersByTimeAsync(20_000)
  }
  return { ...deps, checkout, completed, refreshes, comeBack }
}

it('opens one checkout, whichever buttons are clicked while it does', async () => {
  const { checkout, createSession, openPage } = setUp()
  await Promise.all([checkout.buy(growth), checkout.buy(growth), checkout.buy(pro)])
  expect(createSession).toHaveBeenCalledExactlyOnceWith(growth)
  expect(openPage).toHaveBeenCalledExactlyOnceWith(session.checkoutUrl)
  expect(checkout.getState()).toEqual({ isOpening: false, problem: null })
})

it('asks for nothing while payments are switched off', async () => {
  const { checkout, createSession } = setUp(false)
  await checkout.buy(growth)
  expect(createSession).not.toHaveBeenCalled()
})

it('tells of a payment once, with what was bought, though every look finds the balance anew', async () => {
  const { checkout, reconcile, refreshes, completed, comeBack } = setUp()
  await checkout.buy(growth)
  reconcile.mockResolvedValueOnce(nothing).mockResolvedValueOnce({ paid: 1, creditsAdded: 12_000 })
  await comeBack()
  expect(reconcile).toHaveBeenCalledTimes(4)
  // The payment is not known yet, so the next return has to look for it as well.
  expect(refreshes()).toEqual(['on return', 'now', 'on return', 'now', 'now', 'now'])
  expect(completed()).toEqual([
    ['checkout_completed', expect.objectContaining({ plan_code: 'growth', credits_purchased: 12_000 })],
  ])
  await comeBack()
  expect(reconcile).toHaveBeenCalledTimes(4)
})

it('looks on after a look that failed, and each time that somebody comes back before they have paid', async () => {
  const { checkout, reconcile, completed, comeBack } = setUp()
  await checkout.buy(growth)
  reconcile.mockRejectedValueOnce(new Error('down'))
  await comeBack()
  await comeBack()
  expect(reconcile).toHaveBeenCalledTimes(8)
  reconcile.mockResolvedValueOnce({ paid: 1, creditsAdded: 12_000 })
  await comeBack()
  expect(completed()).toHaveLength(1)
})

it('brings the page forward on which the same pack can still be paid, and opens no second one', async () => {
  const { checkout, createSession, openPage, reconcile } = setUp()
  await checkout.buy(growth)
  await checkout.buy(growth)
  expect(createSession).toHaveBeenCalledTimes(1)
  expect(openPage).toHaveBeenCalledTimes(2)
  reconcile.mockResolvedValueOnce({ paid: 1, creditsAdded: 12_000 })
  await checkout.buy(growth)
  expect(createSession).toHaveBeenCalledTimes(2)
  await checkout.buy(pro)
  expect(createSession).toHaveBeenCalledTimes(3)
})

it('opens a new page when the payment on the last one was refused, and none when nobody can tell', async () => {
  const { checkout, createSession, countPayments } = setUp()
  await checkout.buy(growth)
  countPayments.mockRejectedValueOnce(new Error('down'))
  await checkout.buy(growth)
  expect(createSession).toHaveBeenCalledTimes(1)
  countPayments.mockResolvedValue(4)
  await checkout.buy(growth)
  await checkout.buy(growth)
  expect(createSession).toHaveBeenCalledTimes(2)
})

it.each([
  ['no address', async () => null, CHECKOUT_FAILED_MESSAGE],
  ['an odd address', async () => Promise.reject(new TypeError('Invalid URL')), CHECKOUT_FAILED_MESSAGE],
  ['no connection', async () => Promise.reject(new UserFacingError("You're offline.")), "You're offline."],
])('says why with %s, waits for nobody, and can be tried again', async (_, createSession, problem) => {
  const deps = setUp()
  deps.createSession.mockImplementationOnce(createSession)
  await deps.checkout.buy(growth)
  expect(deps.checkout.getState()).toEqual({ isOpening: false, problem })
  await deps.comeBack()
  expect(deps.reconcile).not.toHaveBeenCalled()
  await deps.checkout.buy(growth)
  expect(deps.checkout.getState().problem).toBeNull()
})

it('says so when the browser does not open', async () => {
  const { checkout, openPage } = setUp()
  openPage.mockRejectedValueOnce(new Error('no browser'))
  await checkout.buy(growth)
  await vi.advanceTimersByTimeAsync(0)
  expect(checkout.getState()).toEqual({ isOpening: false, problem: CHECKOUT_FAILED_MESSAGE })
})
