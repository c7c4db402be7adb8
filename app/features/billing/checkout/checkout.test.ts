// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../../../shared/clock'
import { MINUTE_MS } from '../../../../shared/durations'
import type { BillingRecord, CreditPack, RazorpayReconcileResult } from '../../../api/billing/payments'
import { UserFacingError } from '../../../api/errors'
import { CHECKOUT_FAILED_MESSAGE, createCheckout, type SecondPayment } from './checkout'

const growth = { planCode: 'growth', label: 'Growth pack', amountInr: 99, credits: 12_000 } as CreditPack
/**
 * Differs from growth in its credits, by which the tests can tell which of the two payments was
 * found.
 */
const pro = { ...growth, planCode: 'pro', credits: 30_000 }

// Time stands still unless a test advances it, so each test decides how many looks for a payment
// can take place.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A backend with its payments, and the windows of one device, one after the other. */
function setUp(isPaymentEnabled = true) {
  // The newest payment comes first. The account starts with an old paid one for the same pack,
  // which must never be taken for the payment of a page that was opened later.
  const payments = [{ uid: 'old', planCode: 'growth', status: 'Paid' }] as BillingRecord[]
  // Payments that are paid but that reconcile has not reported yet.
  let unreported = 0
  // Counts the sessions of all packs together and becomes part of the address, so 'growth 3' is
  // the third session, not the third for growth.
  let sessions = 0
  // What the device stores. It belongs to the setup and not to a window, so it outlives the
  // closing of one, as after a restart.
  let kept = '[]'
  const opened: string[] = []
  const returned = new Set<() => void>()
  const deps = {
    isPaymentEnabled,
    createSession: vi.fn(async ({ planCode }: CreditPack): Promise<{ checkoutUrl: string } | null> => {
      sessions++
      return { checkoutUrl: `${planCode} ${sessions}` }
    }),
    openPage: vi.fn(async (url: string) => void opened.push(url)),
    reconcile: vi.fn(async (): Promise<RazorpayReconcileResult | null> => {
      // Reading sets the count back, so a payment is reported once and the next look gets 0. The
      // credits are 12,000 for each payment, whatever its pack; a test that pays for pro has to
      // mock its own answer.
      const paid = unreported
      unreported = 0
      return { paid, creditsAdded: paid * 12_000 }
    }),
    listPayments: vi.fn(async (): Promise<BillingRecord[] | null> => [...payments]),
    refresh: vi.fn(),
    tellPaid: vi.fn(),
    isInUse: vi.fn(() => true),
    isInFront: vi.fn(() => true),
    isBalanceInSight: vi.fn(() => true),
    onReturn(listener: () => void) {
      returned.add(listener)
      return () => void returned.delete(listener)
    },
    recallPages: () => JSON.parse(kept),
    // Goes through JSON, so windows share no objects, and whatever would not survive being stored
    // is lost here, too.
    rememberPages: (pages: unknown) => {
      kept = JSON.stringify(pages)
    },
    capture: vi.fn(),
    clock: createRuntimeClock(),
  }
  function openWindow() {
    const checkout = createCheckout(deps)
    const close = checkout.watch()
    // Starts the purchase, lets two seconds pass and only then awaits it; awaiting it first would
    // hang as soon as the purchase waits for a timer. The result is null or a question, which a
    // later press hands back as the agreement to a second payment.
    const press = async (pack: CreditPack, agreed?: SecondPayment | null) => {
      const done = checkout.buy(pack, agreed ?? undefined)
      await vi.advanceTimersByTimeAsync(2000)
      return done
    }
    return { checkout, press, close }
  }
  // Offers the first window directly. Windows from openWindow use the same mocks and the same
  // payments, so calls are counted across all of them.
  return {
    ...deps,
    ...openWindow(),
    openWindow,
    opened,
    // Puts a payment at the front of the list. Only 'Paid' also raises the count for reconcile; a
    // failed or pending one can be seen in the list alone.
    settle(planCode: string, status = 'Paid') {
      payments.unshift({ uid: `payment ${payments.length}`, planCode, status } as BillingRecord)
      if (status === 'Paid') unreported++
    },
    comeBack() {
      for (const look of returned) look()
    },
    completed: () => deps.capture.mock.calls.filter(([event]) => event === 'checkout_completed'),
  }
}

it('opens one page, whichever buttons are clicked until the browser shows it', async () => {
  const { checkout, opened } = setUp()
  // Not awaited, so that the three calls overlap. The fourth follows a second later, and it must
  // not open a page either.
  const clicks = [checkout.buy(growth), checkout.buy(growth), checkout.buy(pro)]
  await vi.advanceTimersByTimeAsync(1000)
  await checkout.buy(growth)
  await vi.advanceTimersByTimeAsync(1000)
  await Promise.all(clicks)
  expect(opened).toEqual(['growth 1'])
  expect(checkout.getState()).toEqual({ isOpening: false, problem: null })
})

it('asks for nothing while payments are switched off', async () => {
  const { press, createSession } = setUp(false)
  await press(growth)
  expect(createSession).not.toHaveBeenCalled()
})

// The delays reach up to ten minutes, and 16 seconds must be enough to notice the payment after
// each of them.
it.each([1000, 20_000, 2 * MINUTE_MS, 10 * MINUTE_MS])(
  'finds a payment that is confirmed after %d ms, and tells whoever presses once more that they have paid',
  async (ms) => {
    const { press, settle, opened, refresh, tellPaid, completed } = setUp()
    await press(growth)
    await vi.advanceTimersByTimeAsync(ms)
    settle('growth')
    // Forgets the calls made so far, so that the refresh expected below can only come from the
    // payment.
    refresh.mockClear()
    await vi.advanceTimersByTimeAsync(16_000)
    expect(refresh).toHaveBeenCalledWith(true)
    expect(completed()).toEqual([
      ['checkout_completed', expect.objectContaining({ plan_code: 'growth', credits_purchased: 12_000 })],
    ])
    // This press is used up by the news of the payment and opens nothing. The one after it is a
    // new order and gets the second session.
    await press(growth)
    expect(tellPaid).toHaveBeenCalledExactlyOnceWith(12_000, { isPressed: true })
    expect(opened).toEqual(['growth 1'])
    await press(growth)
    expect(opened).toEqual(['growth 1', 'growth 2'])
  },
)

it('finds a payment with the press that comes before the next look, also when that was for another pack', async () => {
  const { press, settle, opened, tellPaid, isInUse } = setUp()
  await press(growth)
  // With nobody using the window the regular looks cease, so the payment is still unnoticed when
  // pro is pressed. That press has to look first, and tells of growth instead of opening a page
  // for pro.
  isInUse.mockReturnValue(false)
  await vi.advanceTimersByTimeAsync(5 * MINUTE_MS)
  settle('growth')
  await press(pro)
  expect(tellPaid).toHaveBeenCalledExactlyOnceWith(12_000, { isPressed: true })
  await press(pro)
  expect(opened).toEqual(['growth 1', 'pro 2'])
})

it('shows an open page once more, and asks whoever comes back from that unpaid before it opens a new one', async () => {
  const { press, opened } = setUp()
  await press(growth)
  await press(pro)
  // Growth still has an unpaid page, so that one is shown again without a new session. The next
  // two presses only return a question, and agreeing to it creates the third session.
  await press(growth)
  expect(await press(growth)).not.toBeNull()
  const question = await press(growth)
  expect(opened).toEqual(['growth 1', 'pro 2', 'growth 1'])
  await press(growth, question)
  expect(opened.slice(3)).toEqual(['growth 3'])
})

it('opens no second page for whoever agrees to one after the first was paid', async () => {
  const { press, opened, settle, tellPaid } = setUp()
  await press(growth)
  await press(growth)
  // The question is asked while the page is unpaid, and answered after the payment. The agreement
  // alone must not open a page: the state of the payment counts at the time of the answer.
  const question = await press(growth)
  settle('growth')
  await vi.advanceTimersByTimeAsync(10 * MINUTE_MS)
  await press(growth, question)
  expect(tellPaid).toHaveBeenCalledTimes(1)
  expect(opened).toEqual(['growth 1', 'growth 1'])
})

// A pending payment holds back a page only for its own pack and while it is recent: an hour does,
// 43,200 minutes don't. The status is written with a space and in capitals, so it has to be
// normalized before it is compared.
it.each([
  ['pending since an hour', 'growth', 60, 0],
  ['pending for another pack', 'pro', 60, 1],
  ['pending for a month', 'growth', 30 * 24 * 60, 1],
])('asks before the first page when the account lists a payment %s', async (_, planCode, minutes, pages) => {
  const { press, opened, listPayments } = setUp()
  const createdAt = new Date(Date.now() - minutes * MINUTE_MS).toISOString()
  listPayments.mockResolvedValue([{ uid: 'late', planCode, status: ' PENDING', createdAt } as BillingRecord])
  await press(growth)
  expect(opened).toHaveLength(pages)
})

it('opens a new page after a refused payment, and finds what is paid on the old one all the same', async () => {
  const { press, settle, opened, completed } = setUp()
  await press(growth)
  settle('growth', 'Failed')
  // A refusal frees the pack for a new page at once, without a question. The old page stays
  // watched, since somebody may still pay there.
  await press(growth)
  expect(opened).toEqual(['growth 1', 'growth 2'])
  // A pending record is not a purchase yet, so a minute of looking must not report one.
  settle('growth', 'pending')
  await vi.advanceTimersByTimeAsync(MINUTE_MS)
  expect(completed()).toHaveLength(0)
  settle('growth')
  await vi.advanceTimersByTimeAsync(MINUTE_MS)
  expect(completed()).toHaveLength(1)
})

it('opens no second page while nobody can tell whether the first was paid', async () => {
  const { press, opened, listPayments, reconcile, settle, tellPaid } = setUp()
  await press(growth)
  // Both sources fail from here on. Showing the known page again is harmless, but a new one needs
  // the user's consent.
  listPayments.mockRejectedValue(new Error('down'))
  reconcile.mockRejectedValue(new Error('down'))
  await press(growth)
  expect(await press(growth)).not.toBeNull()
  expect(opened).toEqual(['growth 1', 'growth 1'])
  // The backend has reported the payment, and its answer was lost.
  settle('growth')
  // Only the list answers again while reconcile goes on failing, so the payment has to be
  // recognized by its record alone.
  listPayments.mockReset()
  listPayments.mockResolvedValue([{ uid: 'new', planCode: 'growth', status: 'Paid' } as BillingRecord])
  await press(growth)
  expect(tellPaid).toHaveBeenCalledTimes(1)
})

it('knows the open pages of a window that was closed, and stores nothing after the session', async () => {
  const first = setUp()
  await first.press(growth)
  first.close()
  const second = first.openWindow()
  // The second window knows the page only from what was stored, and shows it again instead of
  // creating a session.
  await second.press(growth)
  first.settle('growth')
  // The payment falls between two windows. The third must look as soon as it opens, as it gets
  // only 100 ms.
  second.close()
  const third = first.openWindow()
  await vi.advanceTimersByTimeAsync(100)
  expect(first.refresh).toHaveBeenLastCalledWith(true)
  await third.press(growth)
  expect(first.opened).toEqual(['growth 1', 'growth 1'])

  // After closing, a press must leave the stored pages as they are, or one session would write
  // into the next.
  third.close()
  const before = first.recallPages()
  await third.press(growth)
  expect(first.recallPages()).toEqual(before)
})

it('tells of a payment once, when its buyer is back, where no balance shows it, also after a restart', async () => {
  const { press, settle, close, openWindow, tellPaid, isInFront, isBalanceInSight, comeBack } = setUp()
  isBalanceInSight.mockReturnValue(false)
  isInFront.mockReturnValue(false)
  await press(growth)
  // Two pages are open and one gets paid, so something is still being watched when the window
  // opens again.
  await press(pro)
  settle('growth')
  await vi.advanceTimersByTimeAsync(5 * MINUTE_MS)
  expect(tellPaid).not.toHaveBeenCalled()
  close()
  isInFront.mockReturnValue(true)
  // The first start tells of the payment. The second must know from the stored pages that this was
  // done, and stay silent.
  for (let start = 0; start < 2; start++) {
    const window = openWindow()
    await vi.advanceTimersByTimeAsync(MINUTE_MS)
    comeBack()
    await vi.advanceTimersByTimeAsync(MINUTE_MS)
    window.close()
  }
  expect(tellPaid).toHaveBeenCalledExactlyOnceWith(12_000, { isPressed: false })
})

it('takes a press for one that was meant for the payment while that is told, and opens a page after it', async () => {
  const { press, settle, opened, tellPaid, isBalanceInSight } = setUp()
  isBalanceInSight.mockReturnValue(false)
  await press(growth)
  settle('growth')
  await vi.advanceTimersByTimeAsync(3000)
  // Comes right after the payment was told without a press. It is answered with the same news,
  // marked as pressed, and opens no page.
  await press(growth)
  expect(tellPaid.mock.calls.map(([, how]) => how)).toEqual([{ isPressed: false }, { isPressed: true }])
  await press(growth)
  settle('growth')
  // After 15 seconds the news lies far enough back for a press to count as a new order, which gets
  // the third session.
  await vi.advanceTimersByTimeAsync(15_000)
  await press(growth)
  expect(opened).toEqual(['growth 1', 'growth 2', 'growth 3'])
})

it('says nothing of a payment that the balance has shown, and tells later of one that came in the night', async () => {
  const { press, settle, tellPaid, isInUse, isBalanceInSight, comeBack } = setUp()
  await press(growth)
  settle('growth')
  await vi.advanceTimersByTimeAsync(MINUTE_MS)
  // Hidden only after the payment was found with the balance in sight. Coming back must not bring
  // up what has been seen already.
  isBalanceInSight.mockReturnValue(false)
  comeBack()
  await vi.advanceTimersByTimeAsync(2 * MINUTE_MS)
  expect(tellPaid).not.toHaveBeenCalled()

  await press(growth)
  isInUse.mockReturnValue(false)
  settle('growth')
  // Ten hours without anybody using the window. The payment is told within 100 ms of the return,
  // not at the next regular look.
  await vi.advanceTimersByTimeAsync(600 * MINUTE_MS)
  isInUse.mockReturnValue(true)
  comeBack()
  await vi.advanceTimersByTimeAsync(100)
  expect(tellPaid).toHaveBeenCalledTimes(1)
})

it('takes a payment for another pack for none of its own while the list of payments is unreadable', async () => {
  const { press, reconcile, listPayments, tellPaid, isBalanceInSight, completed } = setUp()
  isBalanceInSight.mockReturnValue(false)
  listPayments.mockRejectedValue(new Error('down'))
  await press(growth)
  await press(pro)
  // With the list down, the credits are the only clue to the pack: 30,000 fit pro, so the page for
  // growth must stay unpaid.
  reconcile.mockResolvedValueOnce({ paid: 1, creditsAdded: pro.credits })
  await vi.advanceTimersByTimeAsync(MINUTE_MS)
  expect(tellPaid).toHaveBeenCalledExactlyOnceWith(pro.credits, { isPressed: false })
  expect(completed()).toHaveLength(1)
})

it('looks ever more rarely, only for somebody who can see it, and at once when they come back', async () => {
  const { press, reconcile, isInUse, comeBack } = setUp()
  await press(growth)
  // Counts the looks within a span by the calls of reconcile, starting from zero each time.
  const looksIn = async (ms: number) => {
    reconcile.mockClear()
    await vi.advanceTimersByTimeAsync(ms)
    return reconcile.mock.calls.length
  }
  const early = await looksIn(MINUTE_MS)
  await looksIn(13 * MINUTE_MS)
  const late = await looksIn(MINUTE_MS)
  expect(early).toBeGreaterThan(3 * late)
  expect(late).toBeGreaterThan(1)
  isInUse.mockReturnValue(false)
  // This minute is not checked, because a look that was already planned may still run. In the next
  // one there must be none.
  await looksIn(MINUTE_MS)
  expect(await looksIn(MINUTE_MS)).toBe(0)
  isInUse.mockReturnValue(true)
  comeBack()
  expect(await looksIn(10)).toBe(1)
  // The looks end for good after a while, even when somebody is using the window.
  await looksIn(20 * MINUTE_MS)
  expect(await looksIn(MINUTE_MS)).toBe(0)
})

// Only a UserFacingError brings its own text to the user; a missing address and other errors get
// the general message.
it.each([
  ['no address', async () => null, CHECKOUT_FAILED_MESSAGE],
  ['an odd address', async () => Promise.reject(new TypeError('Invalid URL')), CHECKOUT_FAILED_MESSAGE],
  ['no connection', async () => Promise.reject(new UserFacingError("You're offline.")), "You're offline."],
])('says why with %s, waits for nobody, and can be tried again', async (_, createSession, problem) => {
  const deps = setUp()
  // Fails only once, so the second press gets an ordinary session and must clear the problem.
  deps.createSession.mockImplementationOnce(createSession)
  await deps.press(growth)
  expect(deps.checkout.getState()).toEqual({ isOpening: false, problem })
  expect(deps.reconcile).not.toHaveBeenCalled()
  await deps.press(growth)
  expect(deps.checkout.getState().problem).toBeNull()
})

it('says so when the browser does not open', async () => {
  const { checkout, press, openPage } = setUp()
  // Here the session exists and only the browser fails; the buttons must be freed again all the
  // same.
  openPage.mockRejectedValueOnce(new Error('no browser'))
  await press(growth)
  expect(checkout.getState()).toEqual({ isOpening: false, problem: CHECKOUT_FAILED_MESSAGE })
})
