// Brings the takes that the account made elsewhere into the history of this device.

import type { HistoryRecord } from '../../main/ipc/schemas'
import { toBackendUserUid } from '../../shared/account/uid'
import type { ApiFetch } from '../../shared/backend/request'
import { settings } from '../../shared/build-settings'
import { errorText } from '../../shared/error-text'
import { useAuth } from '../api/session/auth'
import { upsertHistoryRecordsFromServer } from '../api/takes/client'
import { getOnboardingTranscriptionUids } from '../api/takes/demo-takes'
import { readAccountTakes } from '../history/sync/account-takes'
import { recogniseUnanswered } from '../history/sync/arrived'
import { useOncePerUser } from './once-per-user'

export type HydrateResult = { ok: true; count: number } | { ok: false; count: 0; error: string }

/** Stores all pages or none: half a history would look like all of it. */
export async function hydrateTranscriptionHistoryFromBackend({
  apiFetch,
  userUid,
  isCurrent = () => true,
}: {
  apiFetch: ApiFetch
  userUid: string
  /** False once somebody else may have signed in: their history must not get these takes. */
  isCurrent?(): boolean
}): Promise<HydrateResult> {
  const failed = (error: string): HydrateResult => ({ ok: false, count: 0, error })
  const owner = toBackendUserUid(userUid)
  if (!owner) return failed('no_user')
  if (!settings.backendUrl.trim()) return failed('missing_backend_url')

  try {
    const onboarding = getOnboardingTranscriptionUids()
    const records: HistoryRecord[] = []
    for await (const takes of readAccountTakes(apiFetch, owner)) {
      records.push(...takes.filter(({ uid }) => !onboarding.has(uid)))
    }
    if (!isCurrent()) return failed('superseded')
    await recogniseUnanswered(records, owner)
    await upsertHistoryRecordsFromServer(records)
    return { ok: true, count: records.length }
  } catch (error) {
    return failed(errorText(error))
  }
}

export function useTranscriptionHistoryHydrate(): void {
  const { apiFetch } = useAuth()
  useOncePerUser(async (userUid, isCurrent) => {
    const { ok } = await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid, isCurrent })
    return ok
  })
}
