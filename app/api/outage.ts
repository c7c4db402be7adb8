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
  let endedAt = 0
  /** What is tried next. An answer that was asked for before this was set comes too late, and changes nothing. */
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The backend answers, but not to everything: that waits for the timer. */
  let isResting = false
  let rest = FIRST_PAUSE_MS

  function begin(): void {
    isResting = false
    onlineManager.setOnline(false)
    askAfter(FIRST_PAUSE_MS)
  }

  function askAfter(pause: number): void {
    clearTimeout(timer)
    timer = setTimeout(ask, pause, pause)
  }

  async function ask(pause: number): Promise<void> {
    const asked = timer
    // The web view may notice the end by itself, also before the answer is there.
    if (onlineManager.isOnline()) return
    const isBack = await isAnswering()
    if (onlineManager.isOnline() || timer !== asked) return
    if (!isBack) return askAfter(Math.min(pause * 2, LONGEST_PAUSE_MS))
    endedAt = Date.now()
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
      clearTimeout(timer)
      timer = setTimeout(begin, rest)
      rest = Math.min(rest * 2, LONGEST_REST_MS)
    }
    const asked = timer
    if (!(await isAnswering()) && timer === asked) begin()
  }
}
