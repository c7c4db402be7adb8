import type { Database } from 'better-sqlite3'
import { createAuth } from './auth/auth'
import { seedAccounts } from './auth/seed'
import { controlRoutes } from './control'
import { createLedger } from './credits/ledger'
import { creditRoutes } from './credits/routes'
import type { Faults } from './http/faults'
import { type Answer, type Call, createRouter, refuse } from './http/routes'
import { styleRoutes } from './styles/routes'
import { createStyleStore } from './styles/store'
import { transcriptionRoutes } from './transcription/routes'
import { createSpeechKeys, speechKeyRoutes } from './transcription/speech-keys'

export interface BackendOptions {
  db: Database
  url: string
  faults: Faults
  log(entry: Record<string, unknown>): void
  now(): number
}

/** All routes over one database. */
export async function createBackend({ db, url, faults, log, now }: BackendOptions) {
  const auth = await createAuth({ db, url, sendMail: (mail) => log({ mail }) })
  const ledger = createLedger(db, now)
  const styles = createStyleStore(db, now)
  const speechKeys = createSpeechKeys(now)
  await seedAccounts(db, auth, ledger)

  const openRoutes = createRouter<Call>({
    'HEAD /': () => ({ status: 200, body: '' }),
    ...controlRoutes({ faults, ledger, idOf: auth.idOf }),
  })
  const signedInRoutes = createRouter({
    ...creditRoutes(ledger, now),
    ...styleRoutes(styles, url, auth.nameOf),
    ...transcriptionRoutes(styles, ledger),
    ...speechKeyRoutes(speechKeys, ledger),
  })

  return {
    async answer(call: Call): Promise<Answer> {
      const { method, path } = call
      const open = openRoutes(method, path)
      if (open) return open.handler({ ...call, params: open.params })
      if (path.startsWith('/api/auth/')) return auth.answer(call)
      const route = signedInRoutes(method, path)
      if (!route) return refuse(404, 'There is nothing here.')
      const account = await auth.accountOf(call)
      if (!account) return refuse(401, 'Please sign in again.')
      return route.handler({ ...call, params: route.params, account })
    },
  }
}
