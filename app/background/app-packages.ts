// How often each style was used in each application, kept in step with the account: this device sends what it has
// counted and takes over the account's list.

import { useEffect, useEffectEvent } from 'react'
import type { ToneUsageRecord } from '../../main/ipc/schemas'
import { toBackendUserUid } from '../../shared/account/uid'
import { type ApiFetch, type ApiResponse, buildHeaders } from '../../shared/backend/request'
import { backendUrl, settings } from '../../shared/build-settings'
import { buildToneUsageKey, normalizeToneUsagePackageId } from '../../shared/tones/usage'
import { useAuth } from '../api/session/auth'
import { resolveSyncUidPreferAccount, useOncePerUser, useSyncUser } from './once-per-user'
import { isNumber, isText, listOf, optional, recordOf } from './shape'

/**
 * 300,000 ms are five minutes.
 */
export const SYNC_INTERVAL_MS = 300_000
/**
 * The one push error after which the account's list may still be fetched.
 * `shouldSkipHydrateAfterPostFailure` compares with this very text.
 */
const NO_VALID_ITEMS = 'no_valid_sync_items'

/**
 * A row in the form in which it is sent. The local key is not part of it and has to be kept
 * alongside.
 */
interface SyncItem {
  packageId: string
  appPackageName: string
  toneUid: string
  rankCount: number
  updatedAt: number
}

export interface ServerUsage {
  userUid: string
  packageId: string
  appPackageName?: string
  toneUid: string
  rankCount?: number
  lastUsedAt?: number
  updatedAt?: number
}

/**
 * With `ok` true and a `skippedReason`, nothing had to be sent, and the sign-in sync goes on to
 * fetch. `error` comes only with `ok` false.
 */
export interface PushResult {
  ok: boolean
  syncedCount: number
  skippedReason?: 'no_user' | 'nothing_to_sync'
  error?: string
}

/**
 * `count` is the number of records stored, which is lower than the number received when some were
 * left out.
 */
export interface PullResult {
  ok: boolean
  count: number
  error?: string
}

interface SyncArgs {
  apiFetch: ApiFetch
  userUid: string
  /** False once somebody else may have signed in: the rows here are then theirs. */
  isCurrent?(): boolean
}

/**
 * The mapping below trims texts without checking them, so an answer has to pass here before its
 * items are used.
 */
const isAnswer = recordOf({
  message: optional(isText),
  data: recordOf({
    count: optional(isNumber),
    items: listOf(
      recordOf({
        uid: optional(isText),
        userUid: isText,
        packageId: isText,
        appPackageName: optional(isText),
        toneUid: isText,
        rankCount: optional(isNumber),
        lastUsedAt: optional(isNumber),
        updatedAt: optional(isNumber),
        createdAt: optional(isText),
      }),
    ),
  }),
})

/**
 * Nobody waits for the log, and its failure is dropped, so it cannot hold up or break a sync.
 */
export function logAppPackagesSync(message: string, details?: unknown): void {
  void window.conveyor.app
    .logAppPackagesSync({ message, ...(details !== undefined && { details: toText(details) }) })
    .catch(() => {})
}

function toText(details: unknown): string {
  if (typeof details === 'string') return details
  // `JSON.stringify` throws on a circular structure, for one, and a log entry must not fail for
  // that.
  try {
    return JSON.stringify(details)
  } catch {
    return '[unserializable]'
  }
}

const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error))
const detailOf = async (response: ApiResponse): Promise<string> =>
  (await response.text().catch(() => '')).slice(0, 200)

/**
 * The name falls back to the package id, so after this it is empty only if the id is empty too.
 */
function toSyncItem({ packageId, appPackageName, toneUid, rankCount, updatedAt }: ToneUsageRecord): SyncItem {
  const id = packageId.trim()
  return {
    packageId: id,
    appPackageName: appPackageName.trim() || id,
    toneUid: toneUid.trim(),
    rankCount,
    updatedAt,
  }
}

/**
 * Zero is a valid figure. NaN and infinity are not, as JSON would turn them into null.
 */
const isValidSyncItem = ({ packageId, appPackageName, toneUid, rankCount, updatedAt }: SyncItem): boolean =>
  Boolean(packageId && appPackageName && toneUid) &&
  [rankCount, updatedAt].every((figure) => Number.isFinite(figure) && figure >= 0)

/** Sends every row that changed since it was last sent. The counts are absolute, so sending one twice does no harm. */
export async function syncAppPackagesToBackend({ apiFetch, userUid }: SyncArgs): Promise<PushResult> {
  const owner = toBackendUserUid(userUid)
  const failed = (error: string): PushResult => ({ ok: false, syncedCount: 0, error })
  // Having no user counts as nothing to do, but having no backend address is a failure, which also
  // keeps the sign-in sync from fetching.
  if (!owner) return { ok: true, syncedCount: 0, skippedReason: 'no_user' }
  if (!settings.backendUrl.trim()) return failed('missing_backend_url')

  const { db } = window.conveyor
  try {
    const rows = await db.getDirtyToneUsageRecordsForSync(owner)
    if (rows.length === 0) {
      // Asked only to tell the two cases apart in the log: no rows at all is noted, while rows
      // that are all sent already pass silently.
      if ((await db.countToneUsageRows(owner)) === 0) {
        logAppPackagesSync('skip: no tone usage rows', { userUid: owner })
      }
      return { ok: true, syncedCount: 0, skippedReason: 'nothing_to_sync' }
    }
    // Invalid rows are left out without stopping the others. Of three rows, one with a blank
    // style, two are sent and marked, and `syncedCount` is 2.
    const sendable = rows
      .map((row) => ({ key: row.key, item: toSyncItem(row) }))
      .filter(({ item }) => isValidSyncItem(item))
    if (sendable.length === 0) {
      logAppPackagesSync('skip: invalid items only', { invalidCount: rows.length })
      return failed(NO_VALID_ITEMS)
    }
    const response = await apiFetch(backendUrl('/user/app-packages'), {
      method: 'POST',
      headers: buildHeaders({ json: true }),
      body: JSON.stringify({ items: sendable.map(({ item }) => item) }),
    })
    // Returns before anything is marked, so the rows remain to be sent by a later push.
    if (!response.ok) {
      const { status } = response
      logAppPackagesSync('POST /user/app-packages failed', { status, detail: await detailOf(response) })
      return failed(`http_${status}`)
    }
    // Only after the backend has accepted them, and only the rows that were sent. If marking
    // fails, the push is reported as failed although the rows arrived.
    await db.markToneUsageRecordsSynced(sendable.map(({ key }) => key))
    return { ok: true, syncedCount: sendable.length }
  } catch (error) {
    logAppPackagesSync('POST /user/app-packages error', { message: errorText(error) })
    return failed(errorText(error))
  }
}

/**
 * Gives null for a row of another user or without a style. An item with a count of -3, no
 * `updatedAt` and a `lastUsedAt` of 1000 becomes a record with count 0, and 1000 as both
 * `updatedAt` and `lastSyncedAt`.
 */
export function mapApiItemToToneUsageRecord(
  item: ServerUsage,
  expectedOwner: string,
): ToneUsageRecord | null {
  // A blank owner is taken for the expected one; a different owner rules the item out.
  const userUid = toBackendUserUid(item.userUid) || expectedOwner
  const toneUid = item.toneUid.trim()
  if (!userUid || userUid !== expectedOwner || !toneUid) return null
  const packageId = normalizeToneUsagePackageId(item.packageId)
  const updatedAt = item.updatedAt ?? item.lastUsedAt ?? Date.now()
  // The key is built from the normalized package id, so it agrees with the `packageId` stored
  // beside it.
  return {
    key: buildToneUsageKey(userUid, packageId, toneUid),
    userUid,
    packageId,
    toneUid,
    rankCount: Math.max(0, item.rankCount ?? 0),
    updatedAt,
    lastSyncedAt: updatedAt,
    appPackageName: item.appPackageName?.trim() || packageId,
  }
}

/** The account's list takes the place of this device's; an empty one empties it. */
export async function hydrateUserAppPackagesFromBackend({
  apiFetch,
  userUid,
  isCurrent = () => true,
}: SyncArgs): Promise<PullResult> {
  const owner = toBackendUserUid(userUid)
  const failed = (error: string): PullResult => ({ ok: false, count: 0, error })
  // A failure here, unlike in the push: without a user there is no list to take over.
  if (!owner) return failed('no_user')
  if (!settings.backendUrl.trim()) return failed('missing_backend_url')

  try {
    const response = await apiFetch(backendUrl('/user/app-packages'), { headers: buildHeaders() })
    if (!response.ok) {
      const { status } = response
      logAppPackagesSync('GET /user/app-packages failed', { status, detail: await detailOf(response) })
      return failed(`http_${status}`)
    }
    // A body that is not JSON becomes null and is then refused by the same check as a wrong shape.
    const answer: unknown = await response.json().catch(() => null)
    if (!isAnswer(answer)) {
      logAppPackagesSync('GET /user/app-packages invalid JSON shape')
      return failed('invalid_response')
    }
    const records = (answer as { data: { items: ServerUsage[] } }).data.items
      .map((item) => mapApiItemToToneUsageRecord(item, owner))
      .filter((record) => record !== null)
    // Checked after the last wait before writing, because the user may have changed during the
    // request. Nothing has been replaced at this point.
    if (!isCurrent()) return failed('superseded')
    await window.conveyor.db.replaceToneUsageForUserWithServerRecords(owner, records)
    logAppPackagesSync('GET /user/app-packages hydrated local database', {
      userUid: owner,
      count: records.length,
    })
    return { ok: true, count: records.length }
  } catch (error) {
    // Catches a failed local replacement as well as a failed request.
    logAppPackagesSync('GET /user/app-packages error', { message: errorText(error) })
    return failed(errorText(error))
  }
}

/** What did not reach the account must not be overwritten by the account's list. */
export const shouldSkipHydrateAfterPostFailure = (error: string | undefined): boolean =>
  error !== NO_VALID_ITEMS

/**
 * Sends first and fetches second, since fetching replaces the local rows and would wipe out counts
 * not yet sent. The timer then only sends.
 */
export function useAppPackagesSync(): void {
  const { apiFetch } = useAuth()
  useOncePerUser(async (userUid, isCurrent) => {
    const pushed = await syncAppPackagesToBackend({ apiFetch, userUid })
    logAppPackagesSync('before sign-in hydrate: local database → POST /user/app-packages', {
      resolvedUid: userUid,
      ...pushed,
    })
    if (!pushed.ok && shouldSkipHydrateAfterPostFailure(pushed.error)) {
      const { error } = pushed
      logAppPackagesSync('GET /user/app-packages (sign-in hydrate) skipped after POST failure', { error })
      return false
    }
    logAppPackagesSync('GET /user/app-packages (sign-in hydrate) start', { resolvedUid: userUid })
    const { ok, count, error } = await hydrateUserAppPackagesFromBackend({ apiFetch, userUid, isCurrent })
    // After a change of user the outcome goes unlogged, since it concerns somebody who is no
    // longer current.
    if (isCurrent()) {
      if (ok) logAppPackagesSync('GET /user/app-packages (sign-in hydrate) done', { count })
      else logAppPackagesSync('GET /user/app-packages (sign-in hydrate) failed', { error })
    }
    return ok
  })
  useRegularPush(apiFetch)
}

function useRegularPush(apiFetch: ApiFetch): void {
  const { token, cachedUserId, isFetched } = useSyncUser()
  // An effect event sees the latest `cachedUserId` and `isFetched` without being a dependency. The
  // timer therefore restarts only for another token, not each time the account data changes.
  const push = useEffectEvent(async () => {
    const userUid = await resolveSyncUidPreferAccount(cachedUserId, token)
    if (!userUid) {
      logAppPackagesSync('tick skipped (no uid after fetchAccountInfo + token)', {
        accountInfoFetched: isFetched,
        hasAccountUserId: Boolean(cachedUserId),
      })
      return
    }
    // A local question first, so that an idle tick makes no push and leaves no log entry.
    if (!(await window.conveyor.db.hasDirtyToneUsageForSync(userUid))) return
    logAppPackagesSync('tick: POST dirty rows')
    logAppPackagesSync('tick result', await syncAppPackagesToBackend({ apiFetch, userUid }))
  })

  useEffect(() => {
    if (!token) {
      logAppPackagesSync('interval not started', {
        hasToken: false,
        hasBackend: Boolean(settings.backendUrl.trim()),
      })
      return
    }
    logAppPackagesSync('interval started', {
      intervalMs: SYNC_INTERVAL_MS,
      intervalSec: SYNC_INTERVAL_MS / 1000,
      note: 'POST /user/app-packages only on this timer when rows are dirty (no flush on quit/logout)',
    })
    // Belongs to this run of the effect. A tick that finds a push still running is dropped, not
    // queued; the next one picks up what is left.
    let isRunning = false
    const tick = () => {
      if (isRunning) {
        const nextTickMs = SYNC_INTERVAL_MS
        logAppPackagesSync('tick skipped (previous sync still in flight)', { nextTickMs })
        return
      }
      isRunning = true
      // The error is swallowed before `finally`, so the flag is released after a failure too.
      // Otherwise a single failed push would block all later ticks.
      void push()
        .catch(() => {})
        .finally(() => {
          isRunning = false
        })
    }
    // The first tick comes after a full interval; the push at sign-in is left to `useOncePerUser`.
    const timer = setInterval(tick, SYNC_INTERVAL_MS)
    return () => clearInterval(timer)
  }, [token])
}
