import type { Database } from 'better-sqlite3'
import { createDeletions, deletionRoutes } from './account/deletion'
import { createOrganizations } from './account/organizations'
import { accountRoutes, flagRoutes } from './account/routes'
import { analyticsRoutes } from './analytics/routes'
import { createAuth, type Mail } from './auth/auth'
import { seedAccounts } from './auth/seed'
import { createContent } from './content/routes'
import { controlRoutes } from './control'
import { createLedger } from './credits/ledger'
import { creditRoutes } from './credits/routes'
import { dictionaryRoutes } from './dictionary/routes'
import { createDictionary } from './dictionary/store'
import { createFeedback } from './feedback/routes'
import { historyRoutes } from './history/routes'
import { createHistoryStore } from './history/store'
import type { Faults } from './http/faults'
import { type Answer, type Call, createRouter, refuse } from './http/routes'
import { insightsRoutes } from './insights/routes'
import { createInsightsStore } from './insights/store'
import { pageRoutes } from './pages/routes'
import { paymentPages } from './payments/pages'
import { paymentRoutes } from './payments/routes'
import { createPayments } from './payments/store'
import { createReferrals } from './referrals/routes'
import type { SpeechService } from './speech/service'
import { promptRoutes } from './styles/prompts'
import { styleRoutes } from './styles/routes'
import { createStyleStore } from './styles/store'
import { styleUsageRoutes } from './styles/usage'
import { supportInbox, supportRoutes } from './support/routes'
import { transcriptionRoutes } from './transcription/routes'
import { type SpeechKeys, speechKeyRoutes } from './transcription/speech-keys'
import { createStyling, type StyledText } from './transcription/styling'
import { createUploads } from './uploads/routes'

interface BackendOptions {
  db: Database
  url: string
  faults: Faults
  speech: SpeechService
  speechKeys: SpeechKeys
  log(entry: Record<string, unknown>): void
  onStyled(text: StyledText): void
  now(): number
}

/** All routes over one database. */
export async function createBackend({
  db,
  url,
  faults,
  speech,
  speechKeys,
  log,
  onStyled,
  now,
}: BackendOptions) {
  const sendMail = (mail: Mail): void => log({ mail })
  const deletions = createDeletions(db, now)
  const isLeaving = (userId: string) => deletions.pending(userId) !== undefined
  const auth = await createAuth({ db, url, sendMail, isLeaving })
  const organizations = createOrganizations(db)
  const ledger = createLedger(db, now)
  const payments = createPayments(db, ledger, now)
  const styles = createStyleStore(db, now)
  const feedback = createFeedback(db, now)
  const uploads = createUploads(db, url, now)
  const referrals = createReferrals({ db, auth, ledger, url, sendMail, now })
  const history = createHistoryStore(db)
  const insights = createInsightsStore(db)
  const dictionary = createDictionary(db)
  await seedAccounts({ db, auth, ledger, payments, history, insights, styles, now })

  const content = createContent(db)
  const deletion = deletionRoutes({ deletions, organizations, ledger, auth, url, sendMail })

  const openRoutes = createRouter<Call>({
    'HEAD /': () => ({ status: 200, body: '' }),
    ...pageRoutes({
      accountOf: auth.accountOf,
      nameOf: auth.nameOf,
      hostOf: referrals.hostOf,
      styleOf: (shareId) => styles.shared(shareId)?.label,
      keepAnswer: (answer) => feedback.keep('', 'survey', answer),
    }),
    ...paymentPages({ payments, accountOf: auth.accountOf, emailOf: auth.emailOf }),
    ...flagRoutes(),
    ...deletion.open,
    ...content.routes,
    ...uploads.open,
    ...supportInbox(feedback),
    ...analyticsRoutes(db, now),
    ...controlRoutes({ faults, speech, ledger, organizations, content, idOf: auth.idOf }),
  })
  const signedInRoutes = createRouter({
    ...accountRoutes(organizations),
    ...deletion.signedIn,
    ...creditRoutes(ledger, now),
    ...paymentRoutes(payments, url),
    ...styleRoutes(styles, url, auth.nameOf),
    ...styleUsageRoutes(db, now),
    ...promptRoutes(ledger),
    ...transcriptionRoutes(createStyling({ styles, ledger, history, insights, dictionary, onStyled, now })),
    ...dictionaryRoutes(dictionary),
    ...historyRoutes(history, now),
    ...insightsRoutes(insights, now),
    ...speechKeyRoutes(speechKeys, ledger),
    ...feedback.routes,
    ...uploads.signedIn,
    ...supportRoutes(feedback),
    ...referrals.routes,
  })

  return {
    async answer(call: Call): Promise<Answer> {
      const { method, path } = call
      const open = openRoutes(method, path)
      if (open) return open.handler({ ...call, params: open.params })
      const route = signedInRoutes(method, path)
      if (!route && path.startsWith('/api/auth/')) return auth.answer(call)
      if (!route) {
        log({ unknownRoute: `${method} ${path}` })
        return refuse(404, 'There is nothing here.')
      }
      const account = await auth.accountOf(call)
      if (!account) return refuse(401, 'Please sign in again.')
      return route.handler({ ...call, params: route.params, account })
    },
  }
}
