// Recordings whose takes may still get their text by themselves: their entries can't be recovered yet.

import { createStore } from '../api/store'

export const RESCUE_IN_FLIGHT_EVENT = 'wembrix:rescue-in-flight-changed'

const inFlight = createStore<readonly string[]>([])

export const useRescueInFlightUids = inFlight.use
export const isRescueInFlight = (uid: string | null | undefined): boolean =>
  inFlight.get().includes(uid?.trim() ?? '')

/** The recordings that the core is still working on, and those whose text may be in the account. */
const parts: Record<'core' | 'account', readonly string[]> = { core: [], account: [] }

/** Whether the core is still working on the take, whatever the account may have of it. */
export const isInCore = (uid: string): boolean => parts.core.includes(uid)

export const replaceRescueInFlightUids = (uids: readonly string[]): void => replace('core', uids)
export const replaceUnansweredUids = (uids: readonly string[]): void => replace('account', uids)

function replace(part: keyof typeof parts, uids: readonly string[]): void {
  parts[part] = uids
  const next = [...new Set([...parts.core, ...parts.account].map((uid) => uid.trim()).filter(Boolean))]
  const current = inFlight.get()
  if (next.length === current.length && next.every((uid) => current.includes(uid))) return
  inFlight.set(next)
  window.dispatchEvent(new CustomEvent(RESCUE_IN_FLIGHT_EVENT, { detail: { uids: next } }))
}

export const subscribeRescueInFlight = (callback: (uids: readonly string[]) => void): (() => void) =>
  inFlight.subscribe(() => callback(inFlight.get()))
