/*
 * Sends the tone usage counted on this device to the account. Changed rows are read from the local
 * database, trimmed, checked, posted as one list and marked as sent only once the backend has
 * accepted them. Failures come back as an error code rather than as an exception, and the caller
 * uses that code to decide whether the account's list may replace the local one.
 */
import type { ToneUsageRecord } from '../../../main/ipc/schemas'
import { toBackendUserUid } from '../../../shared/account/uid'
import type { ApiFetch } from '../../../shared/backend/request'
import { settings } from '../../../shared/build-settings'
import { errorText } from '../../../shared/error-text'
import { postJson } from '../../api/post'
import { detailOf, logAppPackagesSync } from './log'

/**
 * The one failure that does not hold back the takeover of the account's list: rows that can't be
 * sent would otherwise block it each time. Codes such as http_500 do hold it back.
 */
const NO_VALID_ITEMS = 'no_valid_sync_items'

interface SyncItem {
  packageId: string
  appPackageName: string
  toneUid: string
  rankCount: number
  updatedAt: number
}

interface PushResult {
  ok: boolean
  syncedCount: number
  /**
   * Goes with `ok: true`: having nothing to do is no failure, so callers carry on.
   */
  skippedReason?: 'no_user' | 'nothing_to_sync'
  error?: string
}

/**
 * Trims before the check, so that blank text counts as missing. A row with package "notes" and no
 * app name is sent with "notes" for both.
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
 * Zero is allowed for both figures; -1, NaN and Infinity are not.
 */
const isValidSyncItem = ({ packageId, appPackageName, toneUid, rankCount, updatedAt }: SyncItem): boolean =>
  Boolean(packageId && appPackageName && toneUid) &&
  [rankCount, updatedAt].every((figure) => Number.isFinite(figure) && figure >= 0)

/** Sends every row that changed since it was last sent. The counts are absolute, so sending one twice does no harm. */
export async function syncAppPackagesToBackend({
  apiFetch,
  userUid,
}: {
  apiFetch: ApiFetch
  userUid: string
}): Promise<PushResult> {
  const owner = toBackendUserUid(userUid)
  const failed = (error: string): PushResult => ({ ok: false, syncedCount: 0, error })
  if (!owner) return { ok: true, syncedCount: 0, skippedReason: 'no_user' }
  if (!settings.backendUrl.trim()) return failed('missing_backend_url')

  const { db } = window.conveyor
  try {
    const rows = await db.getDirtyToneUsageRecordsForSync(owner)
    if (rows.length === 0) {
      // This second query only serves the log, to tell a device without rows from one where all is
      // sent. The result is the same.
      if ((await db.countToneUsageRows(owner)) === 0) {
        logAppPackagesSync('skip: no tone usage rows', { userUid: owner })
      }
      return { ok: true, syncedCount: 0, skippedReason: 'nothing_to_sync' }
    }
    // The key stays beside the item because the backend is not sent it, while marking the rows
    // needs it.
    const sendable = rows
      .map((row) => ({ key: row.key, item: toSyncItem(row) }))
      .filter(({ item }) => isValidSyncItem(item))
    if (sendable.length === 0) {
      logAppPackagesSync('skip: invalid items only', { invalidCount: rows.length })
      return failed(NO_VALID_ITEMS)
    }
    const items = sendable.map(({ item }) => item)
    const response = await postJson(apiFetch, '/user/app-packages', { items })
    if (!response.ok) {
      const { status } = response
      logAppPackagesSync('POST /user/app-packages failed', { status, detail: await detailOf(response) })
      return failed(`http_${status}`)
    }
    // Comes after the accepted answer, so a refused or broken request leaves the rows to be sent
    // again. Invalid rows are not marked either, and turn up in the next read.
    await db.markToneUsageRecordsSynced(sendable.map(({ key }) => key))
    return { ok: true, syncedCount: sendable.length }
  } catch (error) {
    logAppPackagesSync('POST /user/app-packages error', { message: errorText(error) })
    return failed(errorText(error))
  }
}

/**
 * Whether the account's list must not be taken over now, because it would overwrite what has not reached the account.
 */
export const shouldSkipHydrateAfterPostFailure = (error: string | undefined): boolean =>
  error !== NO_VALID_ITEMS
