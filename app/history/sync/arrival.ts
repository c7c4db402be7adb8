// How far the account's takes have come to this device. Until they have, an empty list says nothing.

import { createStore } from '../../api/store'
import { recall, remember } from '../../storage'

/** Holds the id of the user whose takes have all been on this device once. */
const COMPLETE_KEY = 'wembrix.completeHistoryOf'

interface HistoryArrival {
  /** How far the reading of the account's takes is; "unknown" until it begins. */
  stage: 'unknown' | 'arriving' | 'failed' | 'complete'
  /** Whether older takes of the account may never have come to this device. */
  lacksSome: boolean
}

const unknown: HistoryArrival = { stage: 'unknown', lacksSome: false }
const arrival = createStore(unknown)

export const useHistoryArrival = arrival.use
export const forgetArrival = (): void => arrival.set(unknown)

export function noteArrival(owner: string, stage: HistoryArrival['stage']): void {
  if (stage === 'complete') remember(COMPLETE_KEY, owner)
  arrival.set({ stage, lacksSome: recall(COMPLETE_KEY) !== owner })
}

/** Notes that the account can't be reached, unless it has been asked already. */
export function noteOutOfReach(owner: string): void {
  if (arrival.get().stage === 'unknown') noteArrival(owner, 'failed')
}

let askAgain = (): void => {}
/** Reads the account's takes once more. */
export const retryArrival = (): void => askAgain()
export function onRetryArrival(retry: () => void): void {
  askAgain = retry
}
