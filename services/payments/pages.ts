// What the browser shows of money: the checkout, and the receipt of a payment.

import { formatCreditsAsTalkTime } from '../../shared/credits/talk-time'
import { escapeHtml } from '../../shared/text/html'
import { type Account, type Call, html, ok, type Routes, refuse } from '../http/routes'
import { page } from '../pages/page'
import { packOf, rupees } from './packs'
import { invoiceOf } from './routes'
import type { Payment, Payments } from './store'

interface PaymentPageOptions {
  payments: Payments
  accountOf(call: Call): Promise<Account | null>
  emailOf(userId: string): string
}

const talkTimeOf = ({ credits }: Payment): string =>
  `${formatCreditsAsTalkTime(credits, 'pro')} of Pro talk time`
/**
 * A plan code that packs no longer lists still gets a name, "Top-up". The credits come from the
 * stored payment, so a later change of a pack leaves old receipts as they were.
 */
const goodOf = (payment: Payment): string =>
  `${packOf(payment.planCode)?.label ?? 'Top-up'}, ${talkTimeOf(payment)}`

/**
 * Keyed by every status, so a new one does not compile until it has its words here. The checkout
 * uses it both for a page opened again and for the answer to a button.
 */
const outcomes: Record<Payment['status'], (payment: Payment) => { title: string; text: string }> = {
  open: () => ({ title: 'This payment is still open', text: 'Please try again.' }),
  paid: (payment) => ({
    title: 'Thank you',
    text: `You have ${talkTimeOf(payment)} more. Go back to Wembrix to use it.`,
  }),
  failed: () => ({
    title: 'The payment failed',
    text: 'Nothing was charged. Go back to Wembrix to try again.',
  }),
}

/**
 * The two checkout routes ask for no account: knowing the uid is enough to open and settle a
 * payment. Only the receipt needs somebody signed in.
 */
export const paymentPages = ({ payments, accountOf, emailOf }: PaymentPageOptions): Routes<Call> => ({
  'GET /checkout/:uid': ({ params }) => {
    const payment = payments.find(params.uid!)
    if (!payment) return html(page({ title: 'This checkout does not exist' }), 404)
    // A closed payment shows its outcome in place of the buttons, so a reloaded page does not
    // offer to pay again.
    if (payment.status !== 'open') return html(page(outcomes[payment.status](payment)))
    return html(
      page({
        title: rupees(payment.amount),
        text: `${goodOf(payment)}, for ${emailOf(payment.userId)}. This is a local test page: nothing is charged.`,
        body: `<form><div id="problem" role="alert"></div>
          <button name="outcome" value="paid">Pay ${rupees(payment.amount)}</button>
          <button name="outcome" value="failed" class="quiet">Let the payment fail</button>
          <button type="button" class="quiet" id="leave">Cancel</button></form>`,
        script: `
onClick('leave', () => finish('You can close this page', 'Without a payment, nothing is charged.'))
onSubmit(async (fields, button) => {
  const { data } = await send(location.pathname, { outcome: button.value })
  finish(data.title, data.text)
})`,
      }),
    )
  },

  'POST /checkout/:uid': ({ params, body }) => {
    // The outcome is written into the payment as its status, so anything but these two words has
    // to be stopped before settle.
    if (body.outcome !== 'paid' && body.outcome !== 'failed') return refuse(400, 'Pay, or let it fail.')
    // settle gives back the payment as it is stored, not as it was asked for: "failed" sent after
    // "paid" still answers "Thank you".
    const payment = payments.settle(params.uid!, body.outcome)
    return payment ? ok(outcomes[payment.status](payment)) : refuse(404, 'This checkout does not exist.')
  },

  'GET /billing-records/:uid': async (call) => {
    const account = await accountOf(call)
    if (!account) {
      // URLSearchParams encodes the slashes: /billing-records/ab becomes
      // next=%2Fbilling-records%2Fab.
      const query = new URLSearchParams({ next: call.path })
      return { status: 302, headers: { location: `/sign-in?${query}` }, body: '' }
    }
    const payment = payments.find(call.params.uid!)
    // An unknown uid, somebody else's payment and an open one get the same answer, so it does not
    // tell which of them it was.
    if (!payment || payment.userId !== account.id || payment.status === 'open')
      return html(page({ title: 'There is no such payment', text: `Signed in as ${account.email}.` }), 404)
    // The date is cut from an ISO time and is therefore the day in UTC: a payment at 01:00 in
    // India carries the day before.
    const rows = {
      Date: payment.at.slice(0, 10),
      For: `${account.name}, ${account.email}`,
      Item: goodOf(payment),
      Amount: `${rupees(payment.amount)}`,
      Status: payment.status === 'paid' ? 'Paid' : 'Failed: nothing was charged',
    }
    // The values hold the account's name and e-mail address, which are escaped before they become
    // markup. The names are the literal keys of rows.
    const lines = Object.entries(rows).map(([name, value]) => `<dt>${name}</dt><dd>${escapeHtml(value)}</dd>`)
    return html(page({ title: `Invoice ${invoiceOf(payment)}`, body: `<dl>${lines.join('')}</dl>` }))
  },
})
