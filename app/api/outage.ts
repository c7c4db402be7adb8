// A network may be there and carry nothing. The web view notices neither that nor its end, so the backend is asked.

import { onlineManager } from '@tanstack/react-query'

const FIRST_PAUSE_MS = 3000
const LONGEST_PAUSE_MS = 30_000

/**
 * Gives a function to be called when a request got no answer. It asks the backend until it answers; then the cache
 * loads what is missing, as it does whenever the network returns.
 */
export function createOutageWatch(isAnswering: () => Promise<boolean>): () => void {
  let pause = FIRST_PAUSE_MS
  let endedAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function askLater(): void {
    clearTimeout(timer)
    timer = setTimeout(ask, pause)
    pause = Math.min(pause * 2, LONGEST_PAUSE_MS)
  }

  async function ask(): Promise<void> {
    if (onlineManager.isOnline()) return
    if (!(await isAnswering())) return askLater()
    endedAt = Date.now()
    onlineManager.setOnline(true)
  }

  return () => {
    if (!onlineManager.isOnline()) return
    // A backend that fails again soon after it has returned is asked less and less often.
    if (Date.now() - endedAt > LONGEST_PAUSE_MS) pause = FIRST_PAUSE_MS
    onlineManager.setOnline(false)
    askLater()
  }
}
