// The pages in the browser on which somebody can pay, and how to tell what became of them.

import { asRecord, readEach } from '../../../../shared/backend/read'
import { DAY_MS, MINUTE_MS } from '../../../../shared/durations'
import type { BillingRecord, CreditPack, RazorpayReconcileResult } from '../../../api/billing/payments'

/** How long a page is watched. One that is unpaid by then was closed, or has expired. */
const LIFE_MS = 30 * MINUTE_MS
/** Banks may take some days. A payment that has been pending for longer was given up. */
const PENDING_MS = 7 * DAY_MS

export interface PaymentPage {
  pack: CreditPack
  url: string
  openedAt: number
  /** The payments that were settled before it was opened; null when nobody could tell. */
  earlierPayments: string[] | null
  /** It was shown a second time: the next press may open a new one. */
  isSpent: boolean
  /** It was paid, and the user has yet to see that. */
  isPaid: boolean
}

const statusOf = ({ status }: BillingRecord): string => status.trim().toLowerCase()
const nameOf = ({ uid, invoice }: BillingRecord): string => uid || invoice
const isSettled = (payment: BillingRecord): boolean => statusOf(payment) !== 'pending'

export const nameSettled = (payments: BillingRecord[]): string[] => payments.filter(isSettled).map(nameOf)

export function outcomeOf(
  { pack, earlierPayments }: PaymentPage,
  payments: BillingRecord[] | null,
  settled: RazorpayReconcileResult | null,
): 'paid' | 'refused' | null {
  // Without the lists, only its credits tell a payment from one for another pack.
  if (!earlierPayments || !payments) return settled?.creditsAdded === pack.credits ? 'paid' : null
  const own = payments.filter(
    (payment) =>
      payment.planCode === pack.planCode && isSettled(payment) && !earlierPayments.includes(nameOf(payment)),
  )
  if (own.length === 0) return null
  return own.every((payment) => statusOf(payment) === 'failed') ? 'refused' : 'paid'
}

/** Whether the account lists a payment for the pack that may still go through, wherever it was begun. */
export const isPending = ({ planCode }: CreditPack, payments: BillingRecord[] | null, now: number): boolean =>
  (payments ?? []).some(
    (payment) =>
      payment.planCode === planCode &&
      !isSettled(payment) &&
      // Without a readable date it may be a recent one.
      !(now - Date.parse(payment.createdAt) > PENDING_MS),
  )

/** The clock may have been set back since. */
export const isOpen = ({ openedAt }: PaymentPage, now: number): boolean => Math.abs(now - openedAt) <= LIFE_MS

/** Reads what an earlier window has kept, perhaps one of another version. */
export const readPages = (kept: unknown): PaymentPage[] =>
  readEach(kept, (page) => {
    const isWhole = asRecord(page.pack)?.planCode && typeof page.url === 'string' && Number(page.openedAt)
    return isWhole ? (page as unknown as PaymentPage) : null
  })
