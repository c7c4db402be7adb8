import type { Database } from 'better-sqlite3'
import { DAY_MS } from '../../shared/durations'
import { type Ledger, TRIAL_CREDITS } from '../credits/ledger'
import { seedPast } from '../history/past'
import type { HistoryStore } from '../history/store'
import type { InsightsStore } from '../insights/store'
import { seedPayments } from '../payments/past'
import type { Payments } from '../payments/store'
import { seedStyles } from '../styles/past'
import type { StyleStore } from '../styles/store'
import type { Auth } from './auth'

export const SEED_PASSWORD = 'wembrix-demo'

/** Two people to sign in as: one who has used the application for a while, one who opens it first today. */
export const seeds = {
  regular: { name: 'Ada Moss', email: 'ada@example.com' },
  newcomer: { name: 'Noah Reed', email: 'noah@example.com' },
}

interface SeedDeps {
  db: Database
  auth: Auth
  ledger: Ledger
  payments: Payments
  history: HistoryStore
  insights: InsightsStore
  styles: StyleStore
  now(): number
}

export async function seedAccounts(deps: SeedDeps): Promise<void> {
  const { db, auth, ledger, payments, history, insights, styles, now } = deps
  if (auth.idOf(seeds.regular.email)) return
  const regular = await auth.register(seeds.regular.name, seeds.regular.email, SEED_PASSWORD)
  db.prepare(
    `update user set has_onboarded = 1, firstName = 'Ada', lastName = 'Moss', designation = 'Product lead',
      company_name = 'Northwind' where id = ?`,
  ).run(regular)
  const trialExpiresAt = new Date(now() - 110 * DAY_MS).toISOString()
  ledger.change(regular, { trial: 0, trialGranted: TRIAL_CREDITS, trialExpiresAt })
  const speaker = { name: seeds.regular.name, designation: 'Product lead', company: 'Northwind' }
  db.transaction(() => {
    seedPayments(regular, payments, now())
    seedStyles(regular, styles, now())
    seedPast(regular, speaker, { history, insights, ledger, now })
  })()

  const newcomer = await auth.register(seeds.newcomer.name, seeds.newcomer.email, SEED_PASSWORD)
  db.prepare("update user set firstName = 'Noah', lastName = 'Reed' where id = ?").run(newcomer)
}
