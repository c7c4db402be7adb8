/*
 * Lets a signed-in account see the packs, open a checkout, learn of new credits and page through
 * its closed payments. Opening answers with the address of a checkout page, where the payment is
 * settled; reconcile then reports each paid one a single time. What is stored in hundredths leaves
 * the billing records in whole rupees.
 */
import { ok, type Routes, refuse, text } from '../http/routes'
import { packOf, packs } from './packs'
import type { Payment, Payments } from './store'

const MAX_RECORDS = 100

/**
 * A uid beginning with ab12, closed on 2024-03-05, gives WD-240305-AB12. Settling renews the time,
 * so the day is that of the outcome, not of the opening.
 */
export const invoiceOf = ({ uid, at }: Payment): string =>
  `WD-${at.slice(2, 10).replaceAll('-', '')}-${uid.slice(0, 4).toUpperCase()}`

const recordOf = (payment: Payment) => ({
  uid: payment.uid,
  invoice: invoiceOf(payment),
  status: payment.status === 'paid' ? 'Paid' : 'Failed',
  amount: payment.amount / 100,
  currency: 'INR',
  createdAt: payment.at,
  planCode: payment.planCode,
  credits: payment.status === 'paid' ? payment.credits : 0,
  razorpayOrderId: `order_${payment.uid.slice(0, 14)}`,
  razorpayPaymentId: `pay_${payment.uid.slice(-14)}`,
})

/**
 * Missing, zero or unreadable values give the default, negative ones give 1, and "2.7" gives 2.
 */
const countFrom = (value: string | null, otherwise: number): number =>
  Math.max(1, Math.floor(Number(value)) || otherwise)

export const paymentRoutes = (payments: Payments, url: string): Routes => ({
  'GET /razorpay/config': () =>
    ok({
      keyId: 'local',
      currency: 'INR',
      packs: packs.map((pack) => ({ ...pack, basePrice: pack.amount })),
    }),

  'POST /razorpay/payment-session': ({ account, body }) => {
    const pack = packOf(text(body.planCode))
    if (!pack) return refuse(400, 'This pack is not for sale.')
    return ok({ checkoutUrl: `${url}/checkout/${payments.open(account.id, pack)}` })
  },

  'POST /razorpay/reconcile': ({ account }) => ok(payments.reconcile(account.id)),

  'GET /razorpay/billing-records': ({ account, query }) => {
    const page = countFrom(query.get('page'), 1)
    const limit = Math.min(MAX_RECORDS, countFrom(query.get('limit'), 10))
    const { payments: records, total } = payments.page(account.id, page, limit)
    // An account without payments still has one page, so page 1 has no next one.
    const totalPages = Math.max(1, Math.ceil(total / limit))
    return ok({
      records: records.map(recordOf),
      pagination: {
        page,
        limit,
        totalCount: total,
        totalPages,
        hasNextPage: page < totalPages,
        hasPrevPage: page > 1,
      },
    })
  },
})
