import { type RuntimeClock, raceTimeout, type TimerHandle } from '../../../shared/clock'
import type { FocusedApp } from '../../ipc/schemas'
import type { SystemIntegration } from '../ports'

const FOCUSED_APP_CACHE_TTL_MS = 2000
const FOCUSED_APP_POLL_MS = 1200
const FOCUSED_APP_FETCH_TIMEOUT_MS = 2000

interface FocusedAppTrackerDeps {
  system: Pick<SystemIntegration, 'getFocusedApp'>
  clock: RuntimeClock
  onFocused(app: FocusedApp): void
}

export type FocusedAppTracker = ReturnType<typeof createFocusedAppTracker>

/** The app the user works in, kept fresh in the background so that no take waits for it. */
export function createFocusedAppTracker({ system, clock, onFocused }: FocusedAppTrackerDeps) {
  let cache: { app: FocusedApp; readAt: number } | null = null
  let reading: Promise<FocusedApp | null> | null = null
  let poll: TimerHandle | undefined
  let disposed = false

  async function read(timeoutMs: number): Promise<FocusedApp | null> {
    const app = await raceTimeout(clock, system.getFocusedApp(), timeoutMs, null).catch(() => null)
    if (app && !disposed) {
      cache = { app, readAt: clock.now() }
      onFocused(app)
    }
    return app
  }

  function refresh(timeoutMs = FOCUSED_APP_FETCH_TIMEOUT_MS): Promise<FocusedApp | null> {
    reading ??= read(timeoutMs).finally(() => {
      reading = null
    })
    return reading
  }

  function stopPolling(): void {
    clock.clearInterval(poll)
    poll = undefined
  }

  return {
    refresh,

    /** The app read last, else a fresh read. */
    async resolve({ fetchTimeoutMs }: { fetchTimeoutMs?: number } = {}): Promise<FocusedApp | null> {
      if (!cache) return refresh(fetchTimeoutMs)
      if (clock.now() - cache.readAt > FOCUSED_APP_CACHE_TTL_MS) void refresh()
      return cache.app
    },

    cached: (): FocusedApp | null => cache?.app ?? null,

    /** Polls while a take is live. */
    setLive(live: boolean): void {
      stopPolling()
      if (!live) return
      void refresh()
      poll = clock.setInterval(() => void refresh(), FOCUSED_APP_POLL_MS)
    },

    /** An answer that is still on its way is ignored. */
    dispose(): void {
      disposed = true
      stopPolling()
      cache = null
    },
  }
}
