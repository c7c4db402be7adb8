/*
 * Works out when the module loads whether paying is possible at all, picks the one pack that
 * buttons without a price buy, and formats amounts in rupees.
 */
import { settings } from '../../../../shared/build-settings'
import type { CreditPack } from '../../../api/billing/payments'

export const IS_PAYMENT_ENABLED = ['true', '1'].includes(settings.paymentsEnabled.trim().toLowerCase())
export const PAYMENT_DISABLED_TOOLTIP = `Top-ups aren't available yet. Contact ${settings.supportEmail} to add credits.`

const FEATURED_PLAN_CODE = 'growth'

/** The pack that every "Top up" without a price buys. */
export function resolveFeaturedPack(packs: readonly CreditPack[] | undefined): CreditPack | null {
  if (!packs?.length) return null
  // Without a pack of that plan the middle one is taken: of four packs index 2, the third.
  return packs.find(({ planCode }) => planCode === FEATURED_PLAN_CODE) ?? packs[Math.floor(packs.length / 2)]!
}

export const formatInr = (amount: number): string =>
  `₹${Number.isInteger(amount) ? amount.toLocaleString() : amount.toFixed(2)}`
