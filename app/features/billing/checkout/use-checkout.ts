import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { createRuntimeClock } from '../../../../shared/clock'
import { useAnalytics } from '../../../analytics/use-analytics'
import { userKeys } from '../../../api/account/hooks'
import { accountKeys } from '../../../api/billing/hooks'
import { createRazorpayPaymentSession, reconcileRazorpayPayments } from '../../../api/billing/payments'
import { useAuth } from '../../../api/session/auth'
import { IS_PAYMENT_ENABLED } from '../packs/packs'
import { createCheckout } from './checkout'

/** The one purchase entry of the account page. */
export function useCheckout() {
  const { apiFetch } = useAuth()
  const { capture } = useAnalytics()
  const cache = useQueryClient()
  const [checkout] = useState(() =>
    createCheckout({
      isPaymentEnabled: IS_PAYMENT_ENABLED,
      createSession: (pack) => createRazorpayPaymentSession(apiFetch, pack),
      openPage: (url) => window.conveyor.window.webOpenUrl(url),
      reconcile: () => reconcileRazorpayPayments(apiFetch),
      // The session reads whatever is out of date again when the window gets the focus.
      refresh: (when) =>
        Promise.all(
          [userKeys.usage(), accountKeys.billingHistory].map((queryKey) =>
            cache.invalidateQueries({ queryKey, refetchType: when === 'now' ? 'active' : 'none' }),
          ),
        ),
      capture,
      clock: createRuntimeClock(),
    }),
  )
  useEffect(() => {
    window.addEventListener('focus', checkout.onFocus)
    return () => {
      window.removeEventListener('focus', checkout.onFocus)
      checkout.stop()
    }
  }, [checkout])
  return { ...checkout.useState(), handleTopUpCredits: checkout.buy }
}
