import { useEffect, useState } from 'react'
import type { Newcomer } from '../../../main/ipc/schemas'
import { toBackendUserUid } from '../../../shared/account/uid'
import { CLEARING_KEY, LAST_USER_EMAIL_KEY, LAST_USER_ID_KEY } from '../../api/session/local-data'
import { countLoss, type Loss, losesNothing } from '../../features/settings/account/leaving/loss'
import { recall } from '../../storage'

export interface NewcomerQuestion {
  newcomer: Newcomer
  /** Whose takes this device keeps; null when only their id is known. */
  owner: string | null
  /** What would be gone with them; null when that can't be told. */
  loss: Loss | null
  /** Deletes all that, and lets the newcomer in. */
  goOn(): void
  /** Sends the newcomer away: everything stays for its owner. */
  goBack(): void
}

/** Whether somebody else has left this device without signing out, which deletes what they said here. */
function isOthersDevice({ id }: Newcomer): boolean {
  const owner = recall(LAST_USER_ID_KEY)
  return owner !== null && owner !== id && recall(CLEARING_KEY) === null
}

/**
 * Lets each newcomer in, but asks first when that would delete what another person has only on this device. Gives the
 * question until it is answered, or the newcomer is signed in.
 */
export function useNewcomer(token: string | null | undefined): NewcomerQuestion | null {
  const [question, setQuestion] = useState<NewcomerQuestion | null>(null)

  useEffect(() => {
    const { auth } = window.conveyor
    // The page may run without the core.
    if (!auth) return
    const answer = ({ id }: Newcomer, isWelcome: boolean) => void auth.answerNewcomer(id, isWelcome)
    let latest: Newcomer | null = null
    async function receive(newcomer: Newcomer | null | undefined): Promise<void> {
      if (!newcomer) return
      latest = newcomer
      setQuestion(null)
      if (!isOthersDevice(newcomer)) return answer(newcomer, true)
      const loss = await countLoss(toBackendUserUid(recall(LAST_USER_ID_KEY)))
      if (latest !== newcomer) return
      if (losesNothing(loss)) return answer(newcomer, true)
      setQuestion({
        newcomer,
        owner: recall(LAST_USER_EMAIL_KEY),
        loss,
        goOn: () => answer(newcomer, true),
        goBack() {
          answer(newcomer, false)
          setQuestion(null)
        },
      })
    }
    const unsubscribe = auth.onNewcomer(receive)
    void auth.getNewcomer().then(receive, () => {})
    return () => {
      latest = null
      unsubscribe()
    }
  }, [])

  return question?.newcomer.id === token ? null : question
}
