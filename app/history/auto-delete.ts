import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react'
import type { ApiFetch } from '../../shared/backend/request'
import { backendUrl, settings } from '../../shared/build-settings'
import { DAY_MS, HOUR_MS } from '../../shared/durations'
import { listSonioxRescueRecordingSummaries } from '../api/rescue/client'
import { useAuth } from '../api/session/auth'
import { showErrorToast } from '../components/ui/toasts'
import { isInCore } from '../dictation/rescue-in-flight'
import { recall, remember } from '../storage'
import { useDeleteLocalSpeechHistory } from './delete'
import { takeUidOf } from './item'
import { isInHand } from './reprocess'

const HISTORY_AUTO_DELETE_KEY = 'wembrix:history-auto-delete'
const HISTORY_AUTO_DELETE_CHANGED_EVENT = 'wembrix:history-auto-delete-changed'
export const CHECK_INTERVAL_MS = HOUR_MS
const NOT_DELETED_MESSAGE = "Couldn't delete all older transcriptions. Wembrix tries again every hour."

export const HISTORY_AUTO_DELETE_OPTIONS = [
  { value: 'off', label: 'Never', maxAgeMs: null },
  { value: 'daily', label: 'After 1 day', maxAgeMs: DAY_MS },
  { value: 'weekly', label: 'After 7 days', maxAgeMs: 7 * DAY_MS },
  { value: 'monthly', label: 'After 30 days', maxAgeMs: 30 * DAY_MS },
] as const
export type HistoryAutoDelete = (typeof HISTORY_AUTO_DELETE_OPTIONS)[number]['value']

export function readSetting(): HistoryAutoDelete {
  const stored = recall(HISTORY_AUTO_DELETE_KEY)
  return HISTORY_AUTO_DELETE_OPTIONS.find(({ value }) => value === stored)?.value ?? 'off'
}

export function setHistoryAutoDelete(value: HistoryAutoDelete): void {
  remember(HISTORY_AUTO_DELETE_KEY, value)
  window.dispatchEvent(new Event(HISTORY_AUTO_DELETE_CHANGED_EVENT))
}

const maxAgeOf = (choice: HistoryAutoDelete): number | null | undefined =>
  HISTORY_AUTO_DELETE_OPTIONS.find(({ value }) => value === choice)?.maxAgeMs

/** Finds takes with and without a text: a recording may be all that there is of one. */
async function findOlderThan(maxAgeMs: number, now = Date.now()): Promise<string[]> {
  const end = now - maxAgeMs
  const stored = await window.conveyor.db.listHistoryUidsCreatedBefore(new Date(end).toISOString())
  const recordings = await listSonioxRescueRecordingSummaries()
  const recorded = recordings.filter(({ createdAt }) => Date.parse(createdAt) < end).map(takeUidOf)
  return [...new Set([...stored, ...recorded])]
}

/** How many takes this choice would delete at once. */
export async function countTakesThatGo(choice: HistoryAutoDelete): Promise<number> {
  const maxAgeMs = maxAgeOf(choice)
  return maxAgeMs ? (await findOlderThan(maxAgeMs)).length : 0
}

function subscribe(listener: () => void): () => void {
  window.addEventListener(HISTORY_AUTO_DELETE_CHANGED_EVENT, listener)
  return () => window.removeEventListener(HISTORY_AUTO_DELETE_CHANGED_EVENT, listener)
}

export const useHistoryAutoDeleteSetting = (): HistoryAutoDelete =>
  useSyncExternalStore(subscribe, readSetting)

/** How far this computer's clock runs ahead of the backend's. Rejects while the backend does not tell the time. */
async function readClockLead(apiFetch: ApiFetch): Promise<number> {
  if (!settings.backendUrl.trim()) return 0
  const { headers } = await apiFetch(backendUrl('/'), { method: 'HEAD' })
  const told = Date.parse(headers?.get('date') ?? '')
  if (Number.isNaN(told)) throw new Error('The backend does not tell the time.')
  return Math.max(0, Date.now() - told)
}

/** Deletes what is older than the user wants to keep, at once and then every hour. */
export function useHistoryAutoDelete(): void {
  const { apiFetch, isAuthenticated } = useAuth()
  const setting = useHistoryAutoDeleteSetting()
  const { mutateAsync: deleteTakes } = useDeleteLocalSpeechHistory()
  const cache = useQueryClient()
  /** The choice that takes are being deleted for. */
  const atWorkFor = useRef<HistoryAutoDelete | null>(null)

  const check = useEffectEvent(async (maxAgeMs: number, isAwaited = false) => {
    if (atWorkFor.current === setting) return
    atWorkFor.current = setting
    try {
      let uids = await findOlderThan(maxAgeMs)
      // What is deleted is gone for good: no take is old because of a wrong clock.
      const lead = uids.length > 0 ? await readClockLead(apiFetch) : 0
      if (lead > 0) uids = await findOlderThan(maxAgeMs, Date.now() - lead)
      for (const uid of uids) {
        // Somebody may have changed the setting meanwhile, and then the other takes stay.
        if (readSetting() !== setting) break
        // Its text is on its way, or has just come for somebody who wants it. It goes the next time.
        if (isInCore(uid) || isInHand(cache, uid)) continue
        await deleteTakes([uid])
      }
    } catch {
      // Takes that could not be deleted are tried again in an hour.
      if (isAwaited && readSetting() === setting) showErrorToast(NOT_DELETED_MESSAGE)
    }
    if (atWorkFor.current === setting) atWorkFor.current = null
  })

  const known = useRef(setting)
  useEffect(() => {
    // After a change of the setting, a failure is shown: its user believes that the takes are gone.
    const isAwaited = known.current !== setting
    known.current = setting
    const maxAgeMs = maxAgeOf(setting)
    if (!maxAgeMs || !isAuthenticated) return
    void check(maxAgeMs, isAwaited)
    const timer = setInterval(() => void check(maxAgeMs), CHECK_INTERVAL_MS)
    return () => clearInterval(timer)
  }, [setting, isAuthenticated])
}
