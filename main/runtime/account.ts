/*
 * Ties the account data to the running credit balance, each of which drives the other. Fresh usage
 * seeds the balance, and a billed spend makes the account data fetch usage again. When the user is
 * cleared, the balance is reset before the caller's own clearing runs.
 */
import { fetchUsage } from '../../shared/account/usage'
import type { BackendPort } from '../../shared/backend/request'
import { fetchToneList, fetchTonesWithApps } from '../../shared/tones/catalogue'
import { createAccountData } from '../backend/account/data'
import type { AuthClient } from '../backend/auth/client'
import type { SessionCheckOperations } from '../backend/auth/session-check'
import { createCreditBalanceStore } from '../backend/credits/store'
import type { DesktopPlatform } from '../ipc/schemas'
import type { AnalyticsPort, DictationControllerDeps } from './ports'

export type RuntimeSession = Pick<SessionCheckOperations, 'fetchSessionUser'> &
  Pick<AuthClient, 'choose' | 'updateUser'>

interface AccountDeps extends Pick<DictationControllerDeps, 'clock' | 'log'> {
  session: RuntimeSession
  backend: BackendPort
  platform: DesktopPlatform
  analytics: AnalyticsPort
  broadcastInvalidation(queryKeys: unknown[][]): void
  /** What else the user has left here must go. */
  onUserCleared(): void
}

/** Who is signed in, and what they have left to spend: each fresh usage record corrects the running balance. */
export function createAccount(deps: AccountDeps) {
  const { session, backend, platform, analytics, clock, log } = deps
  const credits = createCreditBalanceStore({
    analytics,
    // accountData is declared further down. The arrow reads it only when a spend is billed, so
    // this callback must not run before createAccount has set it.
    onCostBilledSpend: () => void accountData.refresh(['usage']),
  })

  const accountData = createAccountData({
    fetchSessionUser: session.fetchSessionUser,
    fetchUsage: () => fetchUsage(backend.apiFetch),
    async fetchTones() {
      // Both requests run at once, and the rejection of either rejects the whole, so a list never
      // comes without its apps.
      const [list, withApps] = await Promise.all([
        fetchToneList(backend.apiFetch),
        fetchTonesWithApps(backend.apiFetch, platform),
      ])
      return { list, withApps }
    },
    async updateUser(patch) {
      // A rejected call becomes null, whose error is then undefined and not null. So ok is true
      // only for an answer that says outright that there was no error.
      const answer = await session.updateUser(patch).catch(() => null)
      return { ok: answer?.error === null }
    },
    onUsage: credits.seed,
    onUserCleared() {
      credits.reset()
      deps.onUserCleared()
    },
    broadcastInvalidation: deps.broadcastInvalidation,
    now: clock.now,
    log: (message, details) => log('warn', message, details),
  })

  return { accountData, credits }
}
