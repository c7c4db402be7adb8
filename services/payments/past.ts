import { DAY_MS, MINUTE_MS } from '../../shared/durations'
import { packOf } from './packs'
import type { Payments } from './store'

/** Days ago and pack, the oldest first. */
const bought: [ago: number, planCode: string, status?: 'failed'][] = [
  [126, 'starter'],
  [117, 'starter'],
  [104, 'starter'],
  [91, 'starter'],
  [80, 'growth', 'failed'],
  [80, 'growth'],
  [66, 'starter'],
  [52, 'starter'],
  [37, 'starter'],
  [24, 'starter'],
  [11, 'starter'],
  [1, 'starter'],
]

/** What somebody bought who has used the application for some months. */
export function seedPayments(userId: string, payments: Payments, now: number): void {
  for (const [index, [ago, planCode, status = 'paid']] of bought.entries()) {
    const at = new Date(now - ago * DAY_MS + index * MINUTE_MS).toISOString()
    payments.keepPast(userId, packOf(planCode)!, at, status)
  }
}
