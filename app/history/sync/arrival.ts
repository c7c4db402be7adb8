// How far the account's takes have come to this device. Until they have, an empty list says nothing.

import { createStore } from '../../api/store'
import { recall, remember } from '../../storage'

/** Whose takes have all been here once. */
const COMPLETE_KEY = 'wembrix.completeHistoryOf'

interface HistoryArrival {
  /** "unknown" until the account is asked. */
  stage: 'unknown' | 'arriving' | 'failed' | 'complete'
  /** Older takes of the account may never have come here. */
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

/** There is no way to the account: whoever was not asked yet won't be. */
export function noteOutOfReach(owner: string): void {
  if (arrival.get().stage === 'unknown') noteArrival(owner, 'failed')
}

let askAgain = (): void => {}
/** Reads the account's takes once more. */
export const retryArrival = (): void => askAgain()
export function onRetryArrival(retry: () => void): void {
  askAgain = retry
}
