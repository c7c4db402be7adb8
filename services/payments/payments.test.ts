/*
 * Drives the payment routes and pages over HTTP, against services started once with an in-memory
 * data file. Each test signs in as a seeded account, keeps the cookie, and compares the balance
 * before and after what it does at the checkout. The services are shared, so payments of one test
 * are still there in the next, and the order of the tests matters.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createServices, SEED_PASSWORD, type Services, seeds } from '../index'

let services: Services
beforeAll(async () => {
  services = await createServices({ port: 0, dataFile: ':memory:', log: () => {} })
})
afterAll(() => services.close())

/**
 * A body makes it a POST, even an empty object. The path may also be a whole address, such as a
 * checkoutUrl, since new URL then ignores its base.
 */
async function call(path: string, cookie = '', body?: unknown) {
  const response = await fetch(new URL(path, services.url), {
    method: body ? 'POST' : 'GET',
    headers: { cookie, 'content-type': 'application/json' },
    body: body ? JSON.stringify(body) : undefined,
  })
  const answer = await response.text()
  // Keeps name=value of each cookie and drops its attributes, so that the result can be sent back
  // as a cookie header.
  const cookies = response.headers.getSetCookie().map((each) => each.split(';')[0])
  // JSON answers are unwrapped to their data; a page does not begin with a brace and comes back as
  // text.
  const { data } = answer.startsWith('{') ? JSON.parse(answer) : { data: answer }
  return { status: response.status, cookie: cookies.join('; '), data }
}
const signIn = async (email: string): Promise<string> =>
  (await call('/api/auth/sign-in/email', '', { email, password: SEED_PASSWORD })).cookie
const balance = async (cookie: string): Promise<number> =>
  (await call('/usage/', cookie)).data.billing.credits.balance

it('credits a payment once, at its own price, however often it is sent', async () => {
  const cookie = await signIn(seeds.newcomer.email)
  const before = await balance(cookie)
  // The amount and the credits are there to be ignored: the growth pack costs 9,900 hundredths,
  // shown as ₹99, and brings 12,000 credits.
  const wanted = { planCode: 'growth', amount: 1, credits: 1_000_000 }
  const { checkoutUrl } = (await call('/razorpay/payment-session', cookie, wanted)).data
  expect((await call(checkoutUrl)).data).toContain('₹99')
  expect((await call('/razorpay/reconcile', cookie, {})).data).toEqual({ paid: 0, creditsAdded: 0 })

  // Only the first of these finds the payment open, so the balance grows by 12,000 once and the
  // later failure changes nothing.
  await Promise.all([1, 2, 3].map(() => call(checkoutUrl, '', { outcome: 'paid' })))
  await call(checkoutUrl, '', { outcome: 'failed' })
  expect(await balance(cookie)).toBe(before + 12_000)

  const reports = await Promise.all([1, 2, 3, 4].map(() => call('/razorpay/reconcile', cookie, {})))
  // Reporting marks the payment in the same statement that reads it, so one call of four gets it.
  // Which one is not certain, hence the sorting.
  expect(reports.map(({ data }) => data.paid).sort()).toEqual([0, 0, 0, 1])
  expect(await balance(cookie)).toBe(before + 12_000)

  const [record] = (await call('/razorpay/billing-records', cookie)).data.records
  expect(record).toMatchObject({ status: 'Paid', amount: 99, credits: 12_000 })
  const path = `/billing-records/${record.uid}`
  expect((await call(path, cookie)).data).toContain(record.invoice)
  expect((await call(path, await signIn(seeds.regular.email))).status).toBe(404)
})

it('charges nothing for what failed or was left open', async () => {
  const cookie = await signIn(seeds.newcomer.email)
  const before = await balance(cookie)
  const open = async () =>
    (await call('/razorpay/payment-session', cookie, { planCode: 'pro' })).data.checkoutUrl
  // Left open on purpose: it must appear neither in the balance nor in the records.
  await open()
  const failed = await open()
  await call(failed, '', { outcome: 'failed' })
  // A failure is final, so paying afterwards adds no credits.
  await call(failed, '', { outcome: 'paid' })
  expect(await balance(cookie)).toBe(before)
  const { records } = (await call('/razorpay/billing-records', cookie)).data
  // The newest comes first. "Paid" is the growth pack of the test before, without which this list
  // would be shorter.
  expect(records.map(({ status }: { status: string }) => status)).toEqual(['Failed', 'Paid'])
})

it('tells of the past page by page', async () => {
  const cookie = await signIn(seeds.regular.email)
  const { records, pagination } = (await call('/razorpay/billing-records?page=2&limit=10', cookie)).data
  // Twelve closed payments at ten a page leave two for the second; the failed one counts too.
  expect(records).toHaveLength(2)
  expect(pagination).toMatchObject({ totalCount: 12, hasNextPage: false, hasPrevPage: true })
})
