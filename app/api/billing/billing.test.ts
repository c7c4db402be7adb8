/*
 * Runs the billing calls against canned answers and checks what is left of odd, empty or missing
 * data. Each call takes its fetch as an argument, so a test hands in a fixed reply or one that
 * rejects and looks only at the result. Most of the cases guard one distinction: an answer that
 * says nothing must not pass for an empty list, and a lost deletion must not pass for a refused
 * one.
 */
import { expect, it, vi } from 'vitest'
import type { ApiFetch } from '../../../shared/backend/request'
import { reply, replyData } from '../backend.fixture'
import { deleteAccount, requestRestoreCode, settleDeletion } from './deletion'
import { fetchNotesEligibility } from './notes'
import {
  type CreditPack,
  createRazorpayPaymentSession,
  fetchBillingHistory,
  fetchRazorpayConfig,
  reconcileRazorpayPayments,
} from './payments'

/**
 * Rejects instead of answering, as fetch does without a connection.
 */
const offline: ApiFetch = async () => {
  throw new Error('Failed to fetch')
}

it('offers only packs that have a code, a price and credits', async () => {
  // Only 'a' and 'd' survive: the others have a blank code, a price given as text, or no credits.
  // Amounts come in hundredths, so 11682 becomes 116.82. Without a basePrice the amount serves as
  // one, and a missing or blank label gives way to the code.
  const packs = [
    { planCode: 'a', amount: 9900, credits: 5000 },
    { planCode: ' ', amount: 9900, credits: 5000 },
    { planCode: 'b', amount: '9900', credits: 5000 },
    { planCode: 'c', amount: 9900 },
    { planCode: 'd', amount: 11682, basePrice: 9900, credits: 1, label: ' ', currency: 'USD' },
  ]
  expect(await fetchRazorpayConfig(replyData({ packs }))).toMatchObject({
    currency: 'INR',
    packs: [
      { planCode: 'a', basePriceInr: 99, amountInr: 99, label: 'a', currency: 'INR' },
      { planCode: 'd', basePriceInr: 99, amountInr: 116.82, label: 'd', currency: 'USD' },
    ],
  })
})

const pack = { planCode: 'growth', amountPaise: 9900, amountInr: 99, credits: 5000 } as CreditPack

// The address is trimmed and its plan_id set to that of the pack, with other parameters kept.
// Plain http passes for the loopback address but not for another host. In the third row the blank
// inner address hides the good one outside it.
it.each([
  [
    { data: { checkoutUrl: ' https://pay.example/c?plan_id=x&s=1 ' } },
    'https://pay.example/c?plan_id=growth&s=1',
  ],
  [{ checkoutURL: 'http://127.0.0.1:8000/c' }, 'http://127.0.0.1:8000/c?plan_id=growth'],
  [{ data: { checkoutUrl: '  ' }, checkoutUrl: 'https://pay.example/' }, undefined],
  [{ data: { checkoutUrl: 'http://pay.example/' } }, undefined],
  [{ data: { checkoutUrl: 'file:///etc/passwd' } }, undefined],
  [{ data: { checkoutUrl: 'javascript:alert(1)' } }, undefined],
  ['<html>', undefined],
])('takes from %j the checkout %s', async (body, checkoutUrl) => {
  expect((await createRazorpayPaymentSession(reply(200, body), pack))?.checkoutUrl).toBe(checkoutUrl)
})

// A server error, a page of HTML and an empty object must all give null. Reconciling is different:
// there an empty answer simply adds up to zero.
it('never reads an answer that says nothing as an empty list', async () => {
  for (const answer of [reply(500, {}), reply(200, '<html>'), reply(200, {})]) {
    expect(await fetchBillingHistory(answer)).toBeNull()
    expect(await fetchRazorpayConfig(answer)).toBeNull()
  }
  expect(await reconcileRazorpayPayments(reply(200, {}))).toEqual({ paid: 0, creditsAdded: 0 })
})

// Page -1 becomes 1 and limit 0 becomes 10, in the request as well as in the result. The text
// 'true' does not count as true, and the incomplete record is left out.
it('asks for a page that can be, and believes only a true "there is more"', async () => {
  const apiFetch = vi.fn(replyData({ records: [{ invoice: 'x' }], pagination: { hasNextPage: 'true' } }))
  expect(await fetchBillingHistory(apiFetch, { page: -1, limit: 0 })).toEqual({
    records: [],
    pagination: { page: 1, limit: 10, totalCount: 0, totalPages: 1, hasNextPage: false, hasPrevPage: false },
  })
  expect(apiFetch.mock.calls[0]![0]).toMatch(/\/razorpay\/billing-records\?page=1&limit=10$/)
})

it('brings odd figures of the Notes unlock into their range', async () => {
  const odd = { eligible: false, requiredMinutes: 0, usedMinutes: -3, remainingMinutes: 2.5, percent: 140 }
  expect(await fetchNotesEligibility(replyData(odd))).toEqual({
    gated: false,
    eligible: false,
    requiredMinutes: 1,
    usedMinutes: 0,
    remainingMinutes: 3,
    percent: 100,
  })
  expect(await fetchNotesEligibility(replyData({ percent: 1 }))).toBeNull()
})

it('tells a refused deletion from one that never arrived', async () => {
  const refused = { code: 'OUTSTANDING_DEBT', data: { outstandingDebt: 40 } }
  expect(await deleteAccount(reply(409, refused), false)).toMatchObject({
    ok: false,
    status: 409,
    ...refused,
  })
  // Status 0 marks the result as unclear, which is what makes settleDeletion ask for the deletion
  // status. Only a pending deletion turns it into a success; with any other answer, or none, the
  // very same result comes back.
  const lost = await deleteAccount(offline, false)
  expect(lost).toMatchObject({ ok: false, status: 0, data: null })
  const data = { pending: true, restorable: false }
  expect(await settleDeletion(replyData(data), 'ada@example.com', lost)).toMatchObject({ ok: true, data })
  expect(await settleDeletion(replyData({ pending: false }), 'ada@example.com', lost)).toBe(lost)
  expect(await settleDeletion(offline, 'ada@example.com', lost)).toBe(lost)
})

// 12.2 is rounded up so that nobody asks too early. Zero and the text '5' are no usable waiting
// times, so the default of 180 seconds applies.
it.each([
  [12.2, 13],
  [0, 180],
  ['5', 180],
])('waits for the next restore code as told: %j', async (retryAfterSec, seconds) => {
  expect(await requestRestoreCode(replyData({ retryAfterSec }), 'a@b.c')).toMatchObject({
    retryAfterSec: seconds,
  })
})
