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
  /** Whether they have chosen to go on, and are about to be let in. */
  isGoingOn: boolean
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
 * Lets each newcomer in, but asks first when that would delete what another person has only on this device. The question
 * stays until it is answered or somebody else signs in; whoever goes on sees it until they are in. Only the core knows
 * who still waits, and tells it after each answer: that ends the question also when the answer came too late.
 */
export function useNewcomer(): NewcomerQuestion | null {
  const [question, setQuestion] = useState<NewcomerQuestion | null>(null)

  useEffect(() => {
    const { auth } = window.conveyor
    // The page may run without the core.
    if (!auth) return
    let latest: Newcomer | null = null
    const follow = (whoWaits: Promise<Newcomer | null>) => void whoWaits.then(receive, () => receive(null))
    async function receive(newcomer: Newcomer | null): Promise<void> {
      latest = newcomer
      setQuestion(null)
      if (!newcomer) return
      const answer = (isWelcome: boolean) =>
        follow(auth.answerNewcomer(newcomer.id, isWelcome).then(auth.getNewcomer))
      if (!isOthersDevice(newcomer)) return answer(true)
      const loss = await countLoss(toBackendUserUid(recall(LAST_USER_ID_KEY)))
      if (latest !== newcomer) return
      if (losesNothing(loss)) return answer(true)
      const asked: NewcomerQuestion = {
        newcomer,
        owner: recall(LAST_USER_EMAIL_KEY),
        loss,
        isGoingOn: false,
        goOn() {
          setQuestion({ ...asked, isGoingOn: true })
          answer(true)
        },
        goBack() {
          setQuestion(null)
          answer(false)
        },
      }
      setQuestion(asked)
    }
    const unsubscribe = auth.onNewcomer(receive)
    follow(auth.getNewcomer())
    return () => {
      latest = null
      unsubscribe()
    }
  }, [])

  return question
}
