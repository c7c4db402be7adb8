// What the core's updater does, as the window shows it.

import { useEffect, useState } from 'react'
import type { UpdateSnapshot } from '../../../main/ipc/schemas'
import { asRecord, finiteOrNull, textOrNull } from '../../../shared/backend/read'
import { HOUR_MS } from '../../../shared/durations'
import { useConveyor } from '../conveyor'

/**
 * The status decides which other fields exist, so a reader has to narrow by it first. `isRefused`
 * is present only when it is true.
 */
export type AutoUpdateState =
  | { status: 'idle' | 'checking' | 'not-available' }
  | { status: 'available' | 'downloaded'; version: string }
  | { status: 'downloading'; percent: number }
  | { status: 'error'; message: string; isRefused?: boolean }

const DEFAULT_STATE: AutoUpdateState = { status: 'idle' }
const AUTO_RECHECK_AFTER_MS = HOUR_MS

interface Details {
  version?: string | null
  percent?: number | null
  message?: string | null
  isRefused?: boolean
}

/** Reads a notification of the updater; null when the window does not know its status. */
function toState(status: unknown, { version, percent, message, isRefused }: Details): AutoUpdateState | null {
  switch (status) {
    case 'idle':
    case 'checking':
    case 'not-available':
      return { status }
    case 'available':
    case 'downloaded':
      // The state promises a version, so a report without one still yields a text to show.
      return { status, version: version ?? 'unknown' }
    case 'downloading':
      return { status, percent: percent ?? 0 }
    case 'error':
      return { status, message: message ?? 'Update failed', ...(isRefused && { isRefused }) }
    default:
      return null
  }
}

/**
 * A missing snapshot has no status, so `toState` gives null and the idle state stands in. An
 * unknown status ends the same way.
 */
export const mapSnapshotToState = (snapshot: UpdateSnapshot | null | undefined): AutoUpdateState =>
  toState(snapshot?.status, snapshot ?? {}) ?? DEFAULT_STATE

/**
 * Unlike a snapshot, a push with an unknown status gives null, which lets the hook keep the state
 * that it already shows.
 */
export function mapEventDetailToState(
  detail: unknown,
): { state: AutoUpdateState; lastCheckedAt: string | null } | null {
  const pushed = asRecord(detail)
  const state = toState(pushed?.state, {
    version: textOrNull(asRecord(pushed?.info)?.version),
    percent: finiteOrNull(asRecord(pushed?.progress)?.percent),
    message: textOrNull(pushed?.message),
    isRefused: pushed?.isRefused === true,
  })
  return state && { state, lastCheckedAt: textOrNull(pushed?.lastCheckedAt) }
}

export function shouldAutoCheckOnMount({ status, lastCheckedAt }: UpdateSnapshot, now = Date.now()): boolean {
  // An update that is under way or already found needs no new check, however old the last one is.
  // This has to come before the look at the date.
  if (['checking', 'downloading', 'available', 'downloaded'].includes(status)) return false
  if (status === 'error') return true
  // A missing date is parsed as an empty text, which gives NaN and so asks for a check.
  const last = Date.parse(lastCheckedAt ?? '')
  return Number.isNaN(last) || now - last >= AUTO_RECHECK_AFTER_MS
}

export function useAutoUpdate({ autoCheckOnMount = true } = {}) {
  const app = useConveyor('app')
  const [state, setState] = useState(DEFAULT_STATE)
  const [lastCheckedAt, setLastCheckedAt] = useState<string | null>(null)

  useEffect(() => {
    let mounted = true
    const onStatus = (event: Event) => {
      const next = mapEventDetailToState((event as CustomEvent<unknown>).detail)
      if (!next) return
      setState(next.state)
      setLastCheckedAt(next.lastCheckedAt)
    }
    // Listening starts before the snapshot is requested, so a change that happens during that
    // request is still heard.
    window.addEventListener('wembrix:update-status', onStatus)
    const read = async () => {
      const snapshot = await app?.getUpdateState()
      // The answer may arrive after the cleanup, and must then neither set state nor start a
      // check.
      if (!mounted || !snapshot) return
      setState(mapSnapshotToState(snapshot))
      setLastCheckedAt(snapshot.lastCheckedAt ?? null)
      // Awaited so that a failed check also ends in the catch below.
      if (autoCheckOnMount && shouldAutoCheckOnMount(snapshot)) await app?.checkForUpdates()
    }
    // Comes here when either the state could not be read or the check failed. It asks for one more
    // check without looking at the last date, and drops a second failure.
    void read().catch(() => {
      if (mounted && autoCheckOnMount) void app?.checkForUpdates().catch(() => {})
    })
    return () => {
      mounted = false
      window.removeEventListener('wembrix:update-status', onStatus)
    }
  }, [app, autoCheckOnMount])

  return {
    state,
    lastCheckedAt,
    // None of these three sets the state: it changes only through the event or the first snapshot.
    // Without `app` they resolve to undefined.
    checkForUpdates: async () => app?.checkForUpdates(),
    downloadUpdate: async () => app?.downloadUpdate(),
    installUpdate: async () => app?.installUpdate(),
  }
}
