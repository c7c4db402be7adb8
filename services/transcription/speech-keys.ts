/*
 * Hands out random keys that last half an hour to accounts whose wallet holds something. The keys
 * live in the memory of one `createSpeechKeys` result, so the route that issues them and whatever
 * checks them must share that object.
 */
import { randomBytes } from 'node:crypto'
import type { Ledger } from '../credits/ledger'
import { walletOf } from '../credits/pools'
import { json, type Routes, refuse } from '../http/routes'

const LIFETIME_SECONDS = 30 * 60

/** The short-lived keys by which the speech service knows that somebody may dictate. */
export function createSpeechKeys(now: () => number) {
  const expiries = new Map<string, number>()
  return {
    issue(): string {
      // Expired keys are cleared only here, when the next one is issued.
      for (const [key, expiry] of expiries) if (expiry <= now()) expiries.delete(key)
      const key = randomBytes(24).toString('base64url')
      expiries.set(key, now() + LIFETIME_SECONDS * 1000)
      return key
    },
    // An unknown key counts as expired at 0.
    accepts: (key: string): boolean => (expiries.get(key) ?? 0) > now(),
  }
}

export type SpeechKeys = ReturnType<typeof createSpeechKeys>

export function speechKeyRoutes(keys: SpeechKeys, ledger: Ledger): Routes {
  return {
    'GET /soniox/token': ({ account }) => {
      const own = ledger.wallet(account.id)
      if (walletOf(own) > 0) return json({ api_key: keys.issue(), expiresIn: LIFETIME_SECONDS })
      const limit = own.trialGranted + own.purchased
      return refuse(402, 'You have no credits left for Pro.', {
        data: { used: limit, limit, plan: account.fields.plan ?? 'free', resetsAt: null },
      })
    },
  }
}
