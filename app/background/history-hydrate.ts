// Brings the takes that the account made elsewhere into the history of this device.

import { useEffect } from 'react'
import type { HistoryRecord } from '../../main/ipc/schemas'
import { toBackendUserUid } from '../../shared/account/uid'
import type { ApiFetch } from '../../shared/backend/request'
import { settings } from '../../shared/build-settings'
import { errorText } from '../../shared/error-text'
import { useAuth } from '../api/session/auth'
import { getOnboardingTranscriptionUids } from '../api/takes/demo-takes'
import { replaceUidsAwaitedFromAccount } from '../dictation/rescue-in-flight'
import { readAccountTakes } from '../history/sync/account-takes'
import { forgetArrival, noteArrival, noteOutOfReach, onRetryArrival } from '../history/sync/arrival'
import { recogniseUnanswered } from '../history/sync/arrived'
import {
  type InterruptedTake,
  isTextStillToCome,
  listInterruptedTakes,
  storeWithInterrupted,
} from '../history/sync/interrupted'
import { useIsBackendInReach, useOncePerUser } from './once-per-user'

/**
 * How often the takes that have arrived are stored, after the first ones, which are stored at once. Whoever looks at
 * the list sees it read anew each time.
 */
const STORE_EVERY_MS = 1000

type HydrateResult = { ok: true; count: number } | { ok: false; count: number; error: string }

/** Reads the account's takes, newest first, and stores them as they arrive. */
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
  let count = 0
  const failed = (error: string): HydrateResult => ({ ok: false, count, error })
  const owner = toBackendUserUid(userUid)
  if (!owner) return failed('no_user')
  if (!settings.backendUrl.trim()) return failed('missing_backend_url')

  let interrupted: InterruptedTake[] = []
  let arrived: HistoryRecord[] = []
  async function store(): Promise<void> {
    const records = arrived
    arrived = []
    await recogniseUnanswered(records, owner)
    await storeWithInterrupted(interrupted, records, owner)
    count += records.length
    const reached = Date.parse(records.at(-1)?.createdAt ?? '')
    interrupted = interrupted.filter((take) => isTextStillToCome(take, reached))
    replaceUidsAwaitedFromAccount(interrupted.map(({ uid }) => uid))
  }

  try {
    interrupted = await listInterruptedTakes().catch(() => [])
    replaceUidsAwaitedFromAccount(interrupted.map(({ uid }) => uid))
    const onboarding = getOnboardingTranscriptionUids()
    let storedAt = Number.NEGATIVE_INFINITY
    for await (const takes of readAccountTakes(apiFetch, owner)) {
      if (!isCurrent()) return failed('superseded')
      arrived.push(...takes.filter(({ uid }) => !onboarding.has(uid)))
      if (performance.now() - storedAt < STORE_EVERY_MS) continue
      await store()
      storedAt = performance.now()
    }
    if (!isCurrent()) return failed('superseded')
    await store()
    return { ok: true, count }
  } catch (error) {
    return failed(errorText(error))
  } finally {
    replaceUidsAwaitedFromAccount([])
  }
}

export function useTranscriptionHistoryHydrate(): void {
  const { apiFetch, token } = useAuth()
  const isInReach = useIsBackendInReach()
  const retry = useOncePerUser(async (userUid, isCurrent) => {
    noteArrival(userUid, 'arriving')
    const { ok } = await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid, isCurrent })
    if (isCurrent()) noteArrival(userUid, ok ? 'complete' : 'failed')
    return ok
  })
  useEffect(() => onRetryArrival(retry), [retry])
  useEffect(() => {
    if (token && !isInReach) noteOutOfReach(toBackendUserUid(token))
  }, [token, isInReach])
  useEffect(() => {
    if (token) return forgetArrival
  }, [token])
}
