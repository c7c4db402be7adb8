import type { RuntimeClock, TimerHandle } from '../../../shared/clock'
import type { TemporaryKey } from '../../../shared/speech/temporary-key'

const MIN_REFRESH_DELAY_MS = 10_000
const RETRY_DELAY_MS = 60_000

interface KeyPrewarmDeps {
  fetchToken(): Promise<TemporaryKey>
  clock: RuntimeClock
}

/** Keeps a key in the cache, so that a take rarely waits for one. */
export function createKeyPrewarm({ fetchToken, clock }: KeyPrewarmDeps) {
  let running = false
  let timer: TimerHandle | undefined
  /** Only the latest top-up plans the next one. */
  let generation = 0

  async function topUp(): Promise<void> {
    clock.clearTimeout(timer)
    const own = ++generation
    const delay = await fetchToken().then(
      // A moment after the cache lets go of the key, since until then it would only return the same one.
      ({ validUntilMs }) => Math.max(MIN_REFRESH_DELAY_MS, validUntilMs - clock.now() + 1000),
      () => RETRY_DELAY_MS,
    )
    if (running && own === generation) timer = clock.setTimeout(() => void topUp(), delay)
  }

  return {
    start(): void {
      if (running) return
      running = true
      void topUp()
    },
    /** For when the machine wakes: a top-up that fell due in its sleep has not run. */
    refresh(): void {
      if (running) void topUp()
    },
    stop(): void {
      running = false
      generation++
      clock.clearTimeout(timer)
    },
  }
}
