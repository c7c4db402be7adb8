import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { ApiFetch } from '../../../../shared/backend/request'
import { createRuntimeClock } from '../../../../shared/clock'
import { formatCreditsAsTalkTime } from '../../../../shared/credits/talk-time'
import { useAnalytics } from '../../../analytics/use-analytics'
import { userKeys } from '../../../api/account/keys'
import { accountKeys } from '../../../api/billing/hooks'
import {
  createRazorpayPaymentSession,
  fetchBillingHistory,
  reconcileRazorpayPayments,
} from '../../../api/billing/payments'
import { broadcastInvalidation } from '../../../api/query'
import { useAuth } from '../../../api/session/auth'
import { showSuccessToast } from '../../../components/ui/toasts'
import { getTranscriptionModeState, isEverydayTranscriptionMode } from '../../../dictation/transcription-mode'
import { recallJson, remember } from '../../../storage'
import { IS_PAYMENT_ENABLED } from '../packs/packs'
import { isWalletInSight } from '../wallet/in-sight'
import { type Checkout, createCheckout, TELL_MS } from './checkout'

const PAGES_KEY = 'wembrix.paymentPages'
const checkouts = new WeakMap<ApiFetch, Checkout>()

function useSessionCheckout(): Checkout {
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
      listPayments: async () => (await fetchBillingHistory(apiFetch))?.records ?? null,
      refresh(isPaid) {
        const changed = [userKeys.usage(), accountKeys.billingHistory]
        if (isPaid) broadcastInvalidation(changed)
        else for (const queryKey of changed) void cache.invalidateQueries({ queryKey })
      },
      tellPaid(credits, { isPressed }) {
        const news = `Your payment has arrived: ${formatCreditsAsTalkTime(credits, 'pro')} of Pro talk time added.`
        showSuccessToast(isPressed ? `${news} To buy more, press again.` : news, {
          id: 'payment-arrived',
          duration: TELL_MS,
        })
      },
      isInUse: () => !document.hidden,
      isInFront: () => document.hasFocus(),
      // In Basic the top bar shows the free talk time, and a payment changes nothing there.
      isBalanceInSight: () =>
        !isEverydayTranscriptionMode(getTranscriptionModeState().mode) || isWalletInSight(),
      onReturn(listener) {
        window.addEventListener('focus', listener)
        return () => window.removeEventListener('focus', listener)
      },
      recallPages: () => recallJson(PAGES_KEY),
      rememberPages: (pages) => remember(PAGES_KEY, JSON.stringify(pages)),
      capture,
      clock: createRuntimeClock(),
    })
    checkouts.set(apiFetch, checkout)
  }
  return checkout
}

/** The one purchase entry of the account page. */
export function useCheckout() {
  const checkout = useSessionCheckout()
  return { ...checkout.useState(), handleTopUpCredits: checkout.buy }
}

/** Finds payments for as long as the main screen is shown, whichever page is open. */
export function useCheckoutWatch(): void {
  const { watch } = useSessionCheckout()
  useEffect(watch, [watch])
}
