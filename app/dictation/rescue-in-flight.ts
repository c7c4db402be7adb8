// Recordings whose takes the core is still working on: their entries can't be recovered yet.

import { createStore } from '../api/store'

export const RESCUE_IN_FLIGHT_EVENT = 'wembrix:rescue-in-flight-changed'

const inFlight = createStore<readonly string[]>([])

export const useRescueInFlightUids = inFlight.use
export const isRescueInFlight = (uid: string | null | undefined): boolean =>
  inFlight.get().includes(uid?.trim() ?? '')

export function replaceRescueInFlightUids(uids: readonly string[]): void {
  const next = [...new Set(uids.map((uid) => uid.trim()).filter(Boolean))]
  const current = inFlight.get()
  if (next.length === current.length && next.every((uid) => current.includes(uid))) return
  inFlight.set(next)
  window.dispatchEvent(new CustomEvent(RESCUE_IN_FLIGHT_EVENT, { detail: { uids: next } }))
}

export const subscribeRescueInFlight = (callback: (uids: readonly string[]) => void): (() => void) =>
  inFlight.subscribe(() => callback(inFlight.get()))
