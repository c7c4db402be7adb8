// Brings the takes that the account made elsewhere into the history of this device.

import { useEffect, useRef, useState } from 'react'
import type { HistoryRecord } from '../../main/ipc/schemas'
import { toBackendUserUid } from '../../shared/account/uid'
import type { ApiFetch } from '../../shared/backend/request'
import { settings } from '../../shared/build-settings'
import { errorText } from '../../shared/error-text'
import { isFresh } from '../api/freshness'
import { useAuth } from '../api/session/auth'
import { getHistory, upsertHistoryRecordsFromServer } from '../api/takes/client'
import { replaceUnansweredUids } from '../dictation/rescue-in-flight'
import { readAccountTakes } from '../history/sync/account-takes'
import { forgetArrival, noteArrival, noteOutOfReach, onRetryArrival } from '../history/sync/arrival'
import { isTextStillToCome, listUnanswered, type UnansweredTake } from '../history/sync/arrived'
import { useIsBackendInReach, useOncePerUser } from './once-per-user'

/**
 * How often the takes that have arrived are stored, after the first ones, which are stored at once. A list in sight is
 * read anew each time.
 */
const STORE_EVERY_MS = 1000
/** How long a slow account keeps takes from being recovered. A recovery asks it for their texts, too. */
const AWAIT_TEXTS_MS = 5000

type HydrateResult = { ok: true; count: number } | { ok: false; count: number; error: string }

/** Whether the account's list has brought this take before. */
async function hasArrived(take: HistoryRecord | undefined): Promise<boolean> {
  return take !== undefined && (await getHistory(take.uid))?.synced === true
}

/** Reads the account's takes, newest first, and stores them as they arrive. */
export async function hydrateTranscriptionHistoryFromBackend({
  apiFetch,
  userUid,
  onlyNew = false,
  isCurrent = () => true,
}: {
  apiFetch: ApiFetch
  userUid: string
  /** All of them have been here once: only those are read that have been added since. */
  onlyNew?: boolean
  /** False once somebody else may have signed in: their history must not get these takes. */
  isCurrent?(): boolean
}): Promise<HydrateResult> {
  let count = 0
  const failed = (error: string): HydrateResult => ({ ok: false, count, error })
  const owner = toBackendUserUid(userUid)
  if (!owner) return failed('no_user')
  if (!settings.backendUrl.trim()) return failed('missing_backend_url')

  let unanswered: UnansweredTake[] = []
  function setUnanswered(takes: UnansweredTake[]): void {
    unanswered = takes
    replaceUnansweredUids(takes.map(({ uid }) => uid))
  }

  let arrived: HistoryRecord[] = []
  async function store(): Promise<void> {
    const records = arrived
    arrived = []
    await upsertHistoryRecordsFromServer(records)
    count += records.length
    setUnanswered(unanswered.filter((take) => isTextStillToCome(take, records.at(-1))))
  }

  let limit: ReturnType<typeof setTimeout> | undefined
  /** Keeps the unanswered takes from being recovered meanwhile: the account may have their texts. */
  async function awaitTexts(): Promise<void> {
    setUnanswered(await listUnanswered().catch(() => []))
    limit = setTimeout(() => setUnanswered([]), AWAIT_TEXTS_MS)
  }

  try {
    // On a return to the window, takes can still be recovered until the account has answered: that may be slow.
    if (!onlyNew) await awaitTexts()
    let storedAt = Number.NEGATIVE_INFINITY
    for await (const takes of readAccountTakes(apiFetch, owner)) {
      const isLast = onlyNew && (await hasArrived(takes.at(-1)))
      if (!limit) await awaitTexts()
      if (!isCurrent()) return failed('superseded')
      arrived.push(...takes)
      if (isLast) break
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
    clearTimeout(limit)
    setUnanswered([])
  }
}

export function useTranscriptionHistoryHydrate(): void {
  const { apiFetch, token } = useAuth()
  const isInReach = useIsBackendInReach()
  const [returns, setReturns] = useState(0)
  /** How the last reading ended; null until then. */
  const last = useRef<{ at: number; isComplete: boolean } | null>(null)
  const retry = useOncePerUser(async (userUid, isCurrent) => {
    const onlyNew = last.current?.isComplete === true
    last.current = null
    if (!onlyNew) noteArrival(userUid, 'arriving')
    const { ok } = await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid, onlyNew, isCurrent })
    if (!isCurrent()) return ok
    last.current = { at: Date.now(), isComplete: ok }
    if (!onlyNew) noteArrival(userUid, ok ? 'complete' : 'failed')
    return ok
  }, String(returns))
  useEffect(() => onRetryArrival(retry), [retry])
  useEffect(() => {
    if (token && !isInReach) noteOutOfReach(toBackendUserUid(token))
  }, [token, isInReach])
  useEffect(() => {
    if (!token) return
    // One page serves the window for days, and meanwhile other devices add takes.
    const comeBack = () => {
      if (last.current && !isFresh(last.current.at)) setReturns((before) => before + 1)
    }
    window.addEventListener('focus', comeBack)
    return () => {
      window.removeEventListener('focus', comeBack)
      last.current = null
      forgetArrival()
    }
  }, [token])
}
