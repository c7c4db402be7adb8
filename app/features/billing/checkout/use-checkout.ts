import { useQueryClient } from '@tanstack/react-query'
import type { ApiFetch } from '../../../../shared/backend/request'
import { createRuntimeClock } from '../../../../shared/clock'
import { useAnalytics } from '../../../analytics/use-analytics'
import { userKeys } from '../../../api/account/keys'
import { accountKeys } from '../../../api/billing/hooks'
import {
  createRazorpayPaymentSession,
  fetchBillingHistory,
  reconcileRazorpayPayments,
} from '../../../api/billing/payments'
import { useAuth } from '../../../api/session/auth'
import { IS_PAYMENT_ENABLED } from '../packs/packs'
import { type Checkout, createCheckout } from './checkout'

const checkouts = new WeakMap<ApiFetch, Checkout>()

/** The one purchase entry of the account page. */
export function useCheckout() {
  const { apiFetch } = useAuth()
  const { capture } = useAnalytics()
  const cache = useQueryClient()
  // The checkouts are kept by the session's own way to the backend.
  let checkout = checkouts.get(apiFetch)
  if (!checkout) {
    checkout = createCheckout({
      isPaymentEnabled: IS_PAYMENT_ENABLED,
      createSession: (pack) => createRazorpayPaymentSession(apiFetch, pack),
      openPage: (url) => window.conveyor.window.webOpenUrl(url),
      reconcile: () => reconcileRazorpayPayments(apiFetch),
      countPayments: async () =>
        (await fetchBillingHistory(apiFetch, { limit: 1 }))?.pagination?.totalCount ?? null,
      // What is only marked as out of date is read again when the window gets the focus.
      refresh: (when) =>
        Promise.all(
          [userKeys.usage(), accountKeys.billingHistory].map((queryKey) =>
            cache.invalidateQueries({ queryKey, refetchType: when === 'now' ? 'active' : 'none' }),
          ),
        ),
      onReturn(listener) {
        window.addEventListener('focus', listener)
        return () => window.removeEventListener('focus', listener)
      },
      capture,
      clock: createRuntimeClock(),
    })
    checkouts.set(apiFetch, checkout)
  }
  return { ...checkout.useState(), handleTopUpCredits: checkout.buy }
}
