// The account's data on the backend, one reader for each of its routes.

import { toNumberOrZero } from '../../../shared/account/usage'
import { asRecord, type Fields, readEach, textOrEmpty, textOrNull, texts } from '../../../shared/backend/read'
import { type ApiFetch, buildHeaders, readData } from '../../../shared/backend/request'
import { backendUrl } from '../../../shared/build-settings'

/**
 * The dates are null where the backend gives none, but the other fields fall back to empty text.
 */
interface SubscriptionInfo {
  userUid: string
  subscription: string
  subscriptionStartDate: string | null
  subscriptionEndDate: string | null
  createdAt: string
  updatedAt: string
}

/**
 * Associations without an id or a name are left out, so both can be relied on in each entry.
 */
interface OrganizationAssociations {
  user: { uid: string; email: string; name: string }
  associations: {
    organizationId: string
    organizationSlug: string
    organizationName: string
    allowedDomains: string[]
    role: string
  }[]
  /**
   * Null when the backend sent no boolean, which is different from a clear "not verified".
   */
  verified: boolean | null
}

/**
 * `appIds` and `packageIds` at the top level are read from the answer's own lists, not gathered
 * from `apps`, so they may name apps that were dropped there.
 */
export interface UserApps {
  userUid: string
  currentAppId: string
  apps: {
    appId: string
    packageId: string
    /**
     * Contains `packageId` as its first entry, without duplicates.
     */
    packageIds: string[]
    name: string
    hasAccount: boolean
    providers: string[]
  }[]
  appIds: string[]
  packageIds: string[]
}

/** Reads a record whose fields are all figures; one that is missing counts as zero. */
const figures = <K extends string>(value: unknown, names: readonly K[]): Record<K, number> => {
  // A value that is no record becomes an empty one, so the result has every requested name, each
  // at zero.
  const record = asRecord(value) ?? {}
  return Object.fromEntries(names.map((name) => [name, toNumberOrZero(record[name])])) as Record<K, number>
}

/** The record that a reading route answers with; null when it refuses or says nothing. */
export async function getData(apiFetch: ApiFetch, path: string): Promise<Fields | null> {
  // A rejection of `apiFetch` isn't caught here and reaches the caller; only an answered refusal
  // turns into null.
  const response = await apiFetch(backendUrl(path), { method: 'GET', headers: buildHeaders() })
  return response.ok ? asRecord(await readData(response)) : null
}

export async function fetchSubscription(apiFetch: ApiFetch): Promise<SubscriptionInfo | null> {
  const data = await getData(apiFetch, '/subscription')
  // The subscription's text is the one required field. Empty text passes, since only the type is
  // checked.
  if (typeof data?.subscription !== 'string') return null
  return {
    userUid: textOrEmpty(data.userUid),
    subscription: data.subscription,
    subscriptionStartDate: textOrNull(data.subscriptionStartDate),
    subscriptionEndDate: textOrNull(data.subscriptionEndDate),
    createdAt: textOrEmpty(data.createdAt),
    updatedAt: textOrEmpty(data.updatedAt),
  }
}

export async function fetchOrganizationAssociations(
  apiFetch: ApiFetch,
): Promise<OrganizationAssociations | null> {
  const data = await getData(apiFetch, '/api/auth/organization-associations')
  const user = asRecord(data?.user)
  const uid = textOrEmpty(user?.uid)
  const email = textOrEmpty(user?.email)
  // Without the user's id and email the associations have no known owner, so the whole answer
  // counts as absent.
  if (!data || !uid || !email) return null
  return {
    user: { uid, email, name: textOrEmpty(user?.name) },
    associations: readEach(data.associations, (item) => {
      const organizationId = textOrEmpty(item.organizationId)
      const organizationName = textOrEmpty(item.organizationName)
      // Returning null makes `readEach` leave out this entry while the others stay.
      if (!organizationId || !organizationName) return null
      return {
        organizationId,
        organizationSlug: textOrEmpty(item.organizationSlug),
        organizationName,
        allowedDomains: texts(item.allowedDomains),
        role: textOrEmpty(item.role),
      }
    }),
    verified: typeof data.verified === 'boolean' ? data.verified : null,
  }
}

/**
 * These names are read alike from the quota and the wallet; a name added here appears in both
 * results.
 */
const FUNDING = ['unitsUsed', 'creditsUsed', 'rawWords', 'transactions'] as const
/**
 * Likewise shared by both modes. The names must match the backend's fields exactly, because a
 * misspelt one would read as zero without an error.
 */
const BY_MODE = ['creditsUsed', 'wordsUsed', 'transactions', 'remainingCredits'] as const

/**
 * Null means that there was no answer to read. Once there is one, a missing figure or group
 * becomes zero, so a caller can't tell "nothing used" from "not sent".
 */
export async function fetchCurrentWeekCreditSummary(apiFetch: ApiFetch) {
  const data = await getData(apiFetch, '/credits/transactions/current-week')
  if (!data) return null
  // Either group may be null here; `figures` then gets undefined and yields zeros, which keeps the
  // shape of the result constant.
  const byFunding = asRecord(data.byFunding)
  const byMode = asRecord(data.byMode)
  return {
    weekStartDate: textOrEmpty(data.weekStartDate),
    weekEndDate: textOrEmpty(data.weekEndDate),
    ...figures(data, [
      'totalCredits',
      'totalCreditsUsedThisWeek',
      'totalWordsUsedThisWeek',
      'totalUnitsUsedThisWeek',
      'totalRawWordsThisWeek',
    ]),
    byFunding: { quota: figures(byFunding?.quota, FUNDING), wallet: figures(byFunding?.wallet, FUNDING) },
    byMode: { pro_stt: figures(byMode?.pro_stt, BY_MODE), everyday: figures(byMode?.everyday, BY_MODE) },
  }
}
/**
 * Derived from the reader, so the type follows when a figure is added above.
 */
export type CurrentWeekCreditSummary = NonNullable<Awaited<ReturnType<typeof fetchCurrentWeekCreditSummary>>>

/**
 * The figures in `percentages` and `distribution` are passed on as sent: they are neither rescaled
 * nor checked to add up.
 */
export async function fetchWeeklyUsageBreakdown(apiFetch: ApiFetch) {
  const data = await getData(apiFetch, '/credits/usage-breakdown')
  if (!data) return null
  return {
    weekStartDate: textOrEmpty(data.weekStartDate),
    weekEndDate: textOrEmpty(data.weekEndDate),
    totalWordsUsed: toNumberOrZero(data.totalWordsUsed),
    percentages: figures(data.percentages, [
      'dictation_everyday',
      'dictation_pro_stt',
      'command_everyday',
      'command_pro_stt',
      'polish_everyday',
      'polish_pro_stt',
    ]),
    distribution: figures(data.distribution, ['everyday', 'pro_stt']),
  }
}
export type WeeklyUsageBreakdown = NonNullable<Awaited<ReturnType<typeof fetchWeeklyUsageBreakdown>>>

export async function fetchUserStats(apiFetch: ApiFetch) {
  const data = await getData(apiFetch, '/user/stats')
  // `data &&` lets null through, which keeps a failed request apart from an account whose figures
  // are all zero.
  return (
    data &&
    figures(data, [
      'totalRawCount',
      'totalProcessCount',
      'durationInSeconds',
      'totalTimeSavedInSeconds',
      'sessions',
      'appUsed',
    ])
  )
}
export type UserStats = NonNullable<Awaited<ReturnType<typeof fetchUserStats>>>

export async function fetchUserApps(apiFetch: ApiFetch): Promise<UserApps | null> {
  const data = await getData(apiFetch, '/user/apps')
  const currentAppId = textOrEmpty(data?.currentAppId)
  // An empty list of apps is valid, but a missing one voids the answer, as does a missing current
  // app.
  if (!data || !currentAppId || !Array.isArray(data.apps)) return null
  return {
    userUid: textOrEmpty(data.userUid),
    currentAppId,
    apps: readEach(data.apps, (item) => {
      const appId = textOrEmpty(item.appId)
      const packageId = textOrEmpty(item.packageId)
      // Both ids are needed: `appId` also serves as the name when that is blank, and `packageId`
      // heads the list of packages.
      if (!appId || !packageId) return null
      return {
        appId,
        packageId,
        packageIds: [...new Set([packageId, ...texts(item.packageIds)])],
        name: textOrEmpty(item.name).trim() || appId,
        hasAccount: item.hasAccount === true,
        providers: texts(item.providers),
      }
    }),
    appIds: texts(data.appIds),
    packageIds: texts(data.packageIds),
  }
}
