/*
 * Fetches the account's tone usage and puts it in place of the local rows. The answer passes
 * through three gates before the database is touched: its shape must fit as a whole, each item
 * must belong to the expected user and name a tone, and that user must still be the current one.
 * Any failure on the way returns an error code and leaves the replacement undone or reported as
 * failed.
 */
import * as z from 'zod/mini'
import type { ToneUsageRecord } from '../../../main/ipc/schemas'
import { toBackendUserUid } from '../../../shared/account/uid'
import { type ApiFetch, buildHeaders } from '../../../shared/backend/request'
import { backendUrl, settings } from '../../../shared/build-settings'
import { errorText } from '../../../shared/error-text'
import { buildToneUsageKey, normalizeToneUsagePackageId } from '../../../shared/tones/usage'
import { readAnswer } from '../../api/answer'
import { detailOf, logAppPackagesSync } from './log'

/**
 * Optional figures may be left out but not be null. An item that breaks this fails the whole list,
 * so a half-understood answer can't wipe local rows.
 */
const serverUsage = z.object({
  userUid: z.string(),
  packageId: z.string(),
  appPackageName: z.optional(z.string()),
  toneUid: z.string(),
  rankCount: z.optional(z.number()),
  lastUsedAt: z.optional(z.number()),
  updatedAt: z.optional(z.number()),
})
type ServerUsage = z.infer<typeof serverUsage>

const usageList = z.object({ items: z.array(serverUsage) })

interface PullResult {
  ok: boolean
  count: number
  error?: string
}

/**
 * Gives null for an item that is to be left out. A negative or missing count becomes 0, and the
 * row counts as synchronised at the very time it was updated.
 */
function mapApiItemToToneUsageRecord(item: ServerUsage, expectedOwner: string): ToneUsageRecord | null {
  // An item whose owner can't be read as a user id is taken to be the expected user's; one that
  // names somebody else is dropped below.
  const userUid = toBackendUserUid(item.userUid) || expectedOwner
  const toneUid = item.toneUid.trim()
  if (!userUid || userUid !== expectedOwner || !toneUid) return null
  const packageId = normalizeToneUsagePackageId(item.packageId)
  // With only `lastUsedAt` 9 the row gets 9. The present time is the last resort, and a given 0 is
  // kept.
  const updatedAt = item.updatedAt ?? item.lastUsedAt ?? Date.now()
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

/** Replaces this device's list by that of the account, also when that is empty. */
export async function hydrateUserAppPackagesFromBackend({
  apiFetch,
  userUid,
  isCurrent = () => true,
}: {
  apiFetch: ApiFetch
  userUid: string
  /** False once somebody else may have signed in: the rows here are then theirs. */
  isCurrent?(): boolean
}): Promise<PullResult> {
  const owner = toBackendUserUid(userUid)
  const failed = (error: string): PullResult => ({ ok: false, count: 0, error })
  // Unlike in the push, a missing user is a failure here, since no list has been taken over.
  if (!owner) return failed('no_user')
  if (!settings.backendUrl.trim()) return failed('missing_backend_url')

  try {
    const response = await apiFetch(backendUrl('/user/app-packages'), { headers: buildHeaders() })
    if (!response.ok) {
      const { status } = response
      logAppPackagesSync('GET /user/app-packages failed', { status, detail: await detailOf(response) })
      return failed(`http_${status}`)
    }
    const answer = await readAnswer(response, usageList)
    // An unreadable answer must not pass for an empty list, which would clear the local rows.
    if (!answer) {
      logAppPackagesSync('GET /user/app-packages invalid JSON shape')
      return failed('invalid_response')
    }
    const records = answer.items
      .map((item) => mapApiItemToToneUsageRecord(item, owner))
      .filter((record) => record !== null)
    // Asked after the last wait before the write, because the sign-in may have changed during the
    // request or while the answer was read.
    if (!isCurrent()) return failed('superseded')
    await window.conveyor.db.replaceToneUsageForUserWithServerRecords(owner, records)
    logAppPackagesSync('GET /user/app-packages hydrated local database', {
      userUid: owner,
      count: records.length,
    })
    // Counts the rows that were kept: three items of which one belongs to another user give 2.
    return { ok: true, count: records.length }
  } catch (error) {
    logAppPackagesSync('GET /user/app-packages error', { message: errorText(error) })
    return failed(errorText(error))
  }
}
