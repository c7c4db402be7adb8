// Buying credits, and what was bought. Null stands for an answer that says nothing: never for "there is none".

import {
  asRecord,
  type Fields,
  finiteOrNull,
  readBody,
  readEach,
  textOrEmpty,
  trimmedOrNull,
} from '../../../shared/backend/read'
import { type ApiFetch, readData } from '../../../shared/backend/request'
import { getData } from '../account/clients'
import { postJson } from '../post'
import { isWebAddress } from '../web-address'

export interface CreditPack {
  planCode: string
  /** What the user pays, in hundredths of a rupee. */
  amountPaise: number
  /**
   * amountPaise / 100, so 49900 gives 499.
   */
  amountInr: number
  /** The price on the button, in hundredths of a rupee. */
  basePricePaise: number
  basePriceInr: number
  /**
   * A pack must state this number; 0 is accepted, a missing one is not.
   */
  credits: number
  label: string
  /**
   * The pack's own currency, or else that of the whole configuration, which itself falls back to
   * INR.
   */
  currency: string
}

interface RazorpayConfig {
  keyId: string
  currency: string
  packs: CreditPack[]
}

export interface RazorpayPaymentSession {
  checkoutUrl: string
}

/**
 * The five texts invoice, status, currency, createdAt and planCode must have come as strings, or
 * there is no record at all. The other fields are filled in when the backend leaves them out.
 */
export interface BillingRecord {
  uid: string
  invoice: string
  status: string
  /** The amount in whole units of its currency. */
  amount: number
  currency: string
  createdAt: string
  planCode: string
  credits: number
  razorpayOrderId: string
  razorpayPaymentId: string
}

interface BillingPagination {
  page: number
  limit: number
  totalCount: number
  totalPages: number
  hasNextPage: boolean
  hasPrevPage: boolean
}

/**
 * pagination is null when the answer holds the records but no usable description of the page.
 */
export interface BillingHistoryPage {
  records: BillingRecord[]
  pagination: BillingPagination | null
}

export interface RazorpayReconcileResult {
  /** How many payments this call settled. */
  paid: number
  creditsAdded: number
}

/** A text exactly as the backend sent it; null when it is blank. */
const worded = (value: unknown): string | null => (trimmedOrNull(value) ? textOrEmpty(value) : null)

/**
 * Gives null for an item that can't be sold because it lacks a plan code, an amount or its
 * credits. Label and currency are only for show, so they have stand-bys: the plan code and the
 * currency of the configuration.
 */
function readPack(item: Fields, usualCurrency: string): CreditPack | null {
  const planCode = worded(item.planCode)
  const amountPaise = finiteOrNull(item.amount)
  const credits = finiteOrNull(item.credits)
  // The numbers are compared with null, not tested for truth, so that 0 remains a valid value.
  if (!planCode || amountPaise === null || credits === null) return null
  // Without a base price the button shows what is paid: an amount of 49900 alone gives 499 rupees
  // for both.
  const basePricePaise = finiteOrNull(item.basePrice) ?? amountPaise
  return {
    planCode,
    amountPaise,
    amountInr: amountPaise / 100,
    basePricePaise,
    basePriceInr: basePricePaise / 100,
    credits,
    label: worded(item.label) ?? planCode,
    currency: worded(item.currency) ?? usualCurrency,
  }
}

export async function fetchRazorpayConfig(apiFetch: ApiFetch): Promise<RazorpayConfig | null> {
  const data = await getData(apiFetch, '/razorpay/config')
  if (!data) return null
  // Read before the packs, since it is handed to readPack for those that name no currency of their
  // own.
  const currency = worded(data.currency) ?? 'INR'
  return {
    keyId: textOrEmpty(data.keyId),
    currency,
    packs: readEach(data.packs, (item) => readPack(item, currency)),
  }
}

/**
 * Opens a payment at the backend. Its answer counts only when it names an address to which a browser may safely be
 * sent.
 */
export async function createRazorpayPaymentSession(
  apiFetch: ApiFetch,
  pack: CreditPack,
): Promise<RazorpayPaymentSession | null> {
  // The plan goes out under two names, and the price in both units, for instance amountInr 499
  // beside amount 49900.
  const response = await postJson(apiFetch, '/razorpay/payment-session', {
    planId: pack.planCode,
    planCode: pack.planCode,
    amountInr: pack.amountInr,
    amount: pack.amountPaise,
    credits: pack.credits,
    label: pack.label,
    currency: pack.currency,
  })
  if (!response.ok) return null
  const body = await readBody(response)
  const data = asRecord(body.data)
  // The address may be inside `data` or beside it, in either of two spellings. The first that
  // isn't null or undefined is taken, and those within `data` go first.
  const address = trimmedOrNull(
    data?.checkoutUrl ?? data?.checkoutURL ?? body.checkoutUrl ?? body.checkoutURL,
  )
  if (!address) return null
  const url = new URL(address)
  // `set` replaces a plan_id that the address already has, and encodes the code for use in a
  // query.
  url.searchParams.set('plan_id', pack.planCode)
  // The check comes last and looks at the finished href, so the text that was checked is exactly
  // the text that is handed out.
  return isWebAddress(url.href) ? { checkoutUrl: url.href } : null
}

/**
 * Reads one purchase for fetchBillingHistory, and gives null when one of the needed texts is no
 * string.
 */
function readRecord(item: Fields): BillingRecord | null {
  const { invoice, status, currency, createdAt, planCode } = item
  const needed = { invoice, status, currency, createdAt, planCode }
  // Only the type counts here: an empty string passes. This check is also what makes the cast
  // below true.
  if (Object.values(needed).some((value) => typeof value !== 'string')) return null
  return {
    ...(needed as Record<keyof typeof needed, string>),
    uid: textOrEmpty(item.uid),
    amount: finiteOrNull(item.amount) ?? 0,
    credits: finiteOrNull(item.credits) ?? 0,
    razorpayOrderId: textOrEmpty(item.razorpayOrderId),
    razorpayPaymentId: textOrEmpty(item.razorpayPaymentId),
  }
}

/**
 * Makes a whole number of at least 1. 2.7 becomes 2 and 0.5 becomes 1, while undefined, 0, NaN and
 * negative numbers give the stand-by.
 */
const countFrom = (value: number | undefined, otherwise: number): number =>
  value && value > 0 ? Math.max(1, Math.floor(value)) : otherwise

export async function fetchBillingHistory(
  apiFetch: ApiFetch,
  wanted: { page?: number; limit?: number } = {},
): Promise<BillingHistoryPage | null> {
  const page = countFrom(wanted.page, 1)
  const limit = countFrom(wanted.limit, 10)
  const data = await getData(apiFetch, `/razorpay/billing-records?page=${page}&limit=${limit}`)
  // A missing list gives null, but an empty one goes on and gives a page without records, so
  // callers can tell a failed reading from an account that bought nothing.
  if (!Array.isArray(data?.records)) return null
  const records = readEach(data.records, readRecord)
  const pagination = asRecord(data.pagination)
  // Gaps in the pagination are filled with what was asked for. Without a total, the records of
  // this page are counted, and a further page exists only if the backend says so with a real true.
  return {
    records,
    pagination: pagination && {
      page: finiteOrNull(pagination.page) ?? page,
      limit: finiteOrNull(pagination.limit) ?? limit,
      totalCount: finiteOrNull(pagination.totalCount) ?? records.length,
      totalPages: finiteOrNull(pagination.totalPages) ?? 1,
      hasNextPage: pagination.hasNextPage === true,
      hasPrevPage: pagination.hasPrevPage === true,
    },
  }
}

/** Has the backend look for payments that were finished since the last time. */
export async function reconcileRazorpayPayments(apiFetch: ApiFetch): Promise<RazorpayReconcileResult | null> {
  // The body is the same `{}` every time. Where equal writes share one answer, a second call soon
  // after the first would get the old result; isEachMeant makes it reach the backend.
  const response = await postJson(apiFetch, '/razorpay/reconcile', {}, { isEachMeant: true })
  if (!response.ok) return null
  const data = asRecord(await readData(response))
  // An accepted answer without figures counts as nothing settled, which differs from the null for
  // a refusal.
  return { paid: finiteOrNull(data?.paid) ?? 0, creditsAdded: finiteOrNull(data?.creditsAdded) ?? 0 }
}
