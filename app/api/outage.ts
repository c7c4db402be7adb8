// A network may be there and carry nothing. The web view notices neither that nor its end, so the backend is asked.

import { onlineManager } from '@tanstack/react-query'
import { MINUTE_MS } from '../../shared/durations'

const FIRST_PAUSE_MS = 3000
const LONGEST_PAUSE_MS = 30_000
/** What fails for the first time meanwhile may have to wait as long. */
const LONGEST_REST_MS = 10 * MINUTE_MS

/**
 * Gives a function to be called when a request got no answer. It asks the backend until it answers; then whatever failed
 * is tried again. Where only that goes on failing, it is tried less and less often.
 */
export function createOutageWatch(isAnswering: () => Promise<boolean>): () => void {
  let pause = FIRST_PAUSE_MS
  let endedAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The backend answers, but not to everything: that waits for the timer. */
  let isResting = false
  let rest = FIRST_PAUSE_MS

  function begin(): void {
    isResting = false
    onlineManager.setOnline(false)
    askLater()
  }

  function askLater(): void {
    clearTimeout(timer)
    timer = setTimeout(ask, pause)
    pause = Math.min(pause * 2, LONGEST_PAUSE_MS)
  }

  async function ask(): Promise<void> {
    if (onlineManager.isOnline()) return
    if (!(await isAnswering())) return askLater()
    endedAt = Date.now()
    pause = FIRST_PAUSE_MS
    onlineManager.setOnline(true)
  }

  return async () => {
    if (!onlineManager.isOnline()) return
    const isSoon = Math.abs(Date.now() - endedAt) < LONGEST_PAUSE_MS
    if (!isSoon && !isResting) {
      rest = FIRST_PAUSE_MS
      return begin()
    }
    if (!isResting) {
      isResting = true
      timer = setTimeout(begin, rest)
      rest = Math.min(rest * 2, LONGEST_REST_MS)
    }
    if (!(await isAnswering()) && isResting) begin()
  }
}
