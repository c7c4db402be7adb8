import { type RuntimeClock, sleep } from '../../../shared/clock'

const SONIOX_STOP_GRACE_MS = 500
const SONIOX_STOP_QUIET_MS = 340
const SONIOX_STOP_POLL_MS = 30

/**
 * People let go of the key while the last word still sounds: wait until they have been quiet for a moment, at most
 * half a second. `lastVoiceAt` is 0 until something was heard.
 */
export async function waitForQuiet(
  clock: RuntimeClock,
  lastVoiceAt: () => number,
): Promise<{ exit: 'quiet' | 'cap'; waitedMs: number; quietForAtExit: number }> {
  const began = clock.now()
  for (;;) {
    const now = clock.now()
    const heardAt = lastVoiceAt()
    const quietForAtExit = heardAt ? now - heardAt : 0
    const waitedMs = now - began
    const missing = SONIOX_STOP_QUIET_MS - quietForAtExit
    const left = SONIOX_STOP_GRACE_MS - waitedMs
    if (missing <= 0) return { exit: 'quiet', waitedMs, quietForAtExit }
    if (left <= 0) return { exit: 'cap', waitedMs, quietForAtExit }
    await sleep(clock, Math.max(1, Math.min(SONIOX_STOP_POLL_MS, missing, left)))
  }
}
