import { createListeners } from '../../../platform/listeners'
import { textOrNull } from '../../../shared/backend/read'
import type { Newcomer } from '../../ipc/schemas'
import type { SessionUser } from './session-store'

/**
 * Holds a new user's session back until the window lets them in: it knows whose takes this device keeps, and asks
 * before another person's are lost. The session is not stored until then: after a restart, the user signs in again.
 */
export function createNewcomers() {
  let waiting: { newcomer: Newcomer; letIn(isWelcome: boolean): void } | null = null
  const came = createListeners<[Newcomer]>()

  return {
    /** Whether this person may come in. Only the last one who has signed in is waited for. */
    admit({ id, email }: SessionUser): Promise<boolean> {
      waiting?.letIn(false)
      const newcomer = { id, email: textOrNull(email) }
      return new Promise((letIn) => {
        waiting = { newcomer, letIn }
        came.emit(newcomer)
      })
    },
    get: (): Newcomer | null => waiting?.newcomer ?? null,
    /** The window's answer. It counts only for the person whom it was given for. */
    answer(id: string, isWelcome: boolean): void {
      if (waiting?.newcomer.id !== id) return
      waiting.letIn(isWelcome)
      waiting = null
    },
    onCame: came.add,
  }
}

export type Newcomers = ReturnType<typeof createNewcomers>
