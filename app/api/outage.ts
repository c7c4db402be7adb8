// A network may be there and carry nothing. The web view notices neither that nor its end, so the backend is asked.

import { onlineManager } from '@tanstack/react-query'

export const FIRST_PAUSE_MS = 3000
const LONGEST_PAUSE_MS = 30_000

/**
 * To be called when a request stayed without an answer. Once the backend answers again, the cache loads what is
 * missing, as after any other return of the network.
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
    // What fails again at once is asked for less and less often.
    if (Date.now() - endedAt > LONGEST_PAUSE_MS) pause = FIRST_PAUSE_MS
    onlineManager.setOnline(false)
    askLater()
  }
}
