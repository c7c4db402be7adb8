import type { Database } from 'better-sqlite3'
import type { Ledger } from '../credits/ledger'
import { seedPast } from '../history/past'
import type { HistoryStore } from '../history/store'
import type { InsightsStore } from '../insights/store'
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
  history: HistoryStore
  insights: InsightsStore
  now(): number
}

export async function seedAccounts({ db, auth, ledger, history, insights, now }: SeedDeps): Promise<void> {
  if (auth.idOf(seeds.regular.email)) return
  const regular = await auth.register(seeds.regular.name, seeds.regular.email, SEED_PASSWORD)
  db.prepare(
    `update user set has_onboarded = 1, firstName = 'Ada', lastName = 'Moss', designation = 'Product lead',
      company_name = 'Northwind' where id = ?`,
  ).run(regular)
  ledger.change(regular, { trial: 0, trialGranted: 3000, trialExpiresAt: null })
  ledger.buy(regular, 20_000)
  const speaker = { name: seeds.regular.name, designation: 'Product lead', company: 'Northwind' }
  db.transaction(() => seedPast(regular, speaker, { history, insights, now }))()

  const newcomer = await auth.register(seeds.newcomer.name, seeds.newcomer.email, SEED_PASSWORD)
  db.prepare("update user set firstName = 'Noah', lastName = 'Reed' where id = ?").run(newcomer)
}
