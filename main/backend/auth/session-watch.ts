import { HOUR_MS } from '../../../shared/durations'
import type { AuthClient } from './client'
import type { SessionCheckOperations } from './session-check'

const FIRST_PAUSE_MS = 2000
const LONGEST_PAUSE_MS = 60_000

/**
 * Asks for the session now and then, though nobody else may: that renews it, notices when it has run out, and after a
 * failure finds the service again.
 */
export function watchSession(
  auth: Pick<AuthClient, 'getTimeLeft' | 'onAuthenticated'>,
  { checkSession }: Pick<SessionCheckOperations, 'checkSession'>,
): void {
  let pause = FIRST_PAUSE_MS
  let timer: NodeJS.Timeout | undefined

  function askIn(ms: number): void {
    clearTimeout(timer)
    timer = setTimeout(ask, ms).unref()
  }

  async function ask(): Promise<void> {
    const { status } = await checkSession()
    pause = status === 'unknown' ? Math.min(pause * 2, LONGEST_PAUSE_MS) : FIRST_PAUSE_MS
    askIn(status === 'unknown' ? pause : Math.min(auth.getTimeLeft(), HOUR_MS))
  }

  auth.onAuthenticated(() => askIn(pause))
  askIn(pause)
}
