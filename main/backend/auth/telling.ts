import { MINUTE_MS } from '../../../shared/durations'
import type { AuthAnswer } from './answer'
import { areOfDevice, type Choices } from './choices'
import type { SessionStore, SessionUser } from './session-store'

/** A failed change is given up once its user has had time to read of it. An earlier end leaves it to the next start. */
const READ_WITHIN_MS = 3000
/** A service that answers reads may refuse changes for a while. */
const REMIND_AFTER_MS = MINUTE_MS
/** The service will never take such a change. */
const INVALID = 400

type Fields = Record<string, unknown>

interface TellingDeps {
  session: Pick<SessionStore, 'user' | 'isOnDisk'>
  choices: Choices
  /** Changes the account. It rejects when the service can't be reached. */
  write(fields: Fields): Promise<AuthAnswer<unknown>>
  /** Reads the account's record as it is now. */
  readFresh(): Promise<AuthAnswer<{ user?: SessionUser | null }>>
  /** From now on, reads that began earlier are made again. */
  outdateReads(): void
  remember(user: SessionUser): void
  now(): number
}

/** Tells the account what has been chosen on this device, until it has heard. */
export function createTelling(deps: TellingDeps) {
  const { session, choices, write, remember, now } = deps
  /** The choices that the account is being told of. */
  const telling = new Set<Promise<unknown>>()
  /** When the account was last told of what holds here already. */
  let lastToldAt = Number.NEGATIVE_INFINITY
  const readAgain = () => deps.readFresh().catch(() => null)

  /** Makes the choices hold on this device from now on. It is up to the caller to tell the account. */
  function choose(fields: Fields): void {
    const user = session.user()
    if (!user) return
    choices.add(fields)
    remember({ ...user, ...choices.holding() })
  }

  /** Answers, or rejects, as the service did. */
  async function tell(fields: Fields): Promise<AuthAnswer<unknown>> {
    const userId = session.user()?.id
    const written = write(fields)
    const answer = await written.catch(() => null)
    const isTaken = answer !== null && !answer.error
    // Once another user has signed in, a change that was taken is done with: their own reads must not wait for it.
    const isCurrent = isTaken && session.user()?.id === userId
    if (isCurrent || answer?.error?.status === INVALID) choices.settle(fields)
    // A failure is followed by a reading, too: the service may have made the change all the same.
    if (!isTaken) void readAgain()
    if (!isCurrent) return answer ?? written
    // Later reads must find what was just written.
    deps.outdateReads()
    const read = await readAgain()
    const known = session.user()
    if (!read?.data?.user && known && known.id === userId)
      remember({ ...known, ...fields, ...choices.holding() })
    return answer
  }

  return {
    choose,

    /** Tells the account of a choice, which is kept until the account has it, or the user knows that it has not. */
    async updateUser(fields: Fields): Promise<AuthAnswer<unknown>> {
      choose(fields)
      const isOfDevice = areOfDevice(fields)
      if (isOfDevice) lastToldAt = now()
      const told = tell(fields)
      telling.add(told)
      const answer = await told.catch(() => null)
      telling.delete(told)
      if (!answer || answer.error) setTimeout(() => choices.giveUp(fields), READ_WITHIN_MS).unref()
      // What was chosen for this device holds already, and the account hears of it later.
      if (isOfDevice && answer?.error?.status !== INVALID) return { data: null, error: null }
      return answer ?? told
    },

    /** Tells the account of what an earlier run has left unsent, or a lost connection. */
    remind({ isFresh }: { isFresh: boolean }): void {
      const left = choices.holding()
      const isDue = telling.size === 0 && Math.abs(now() - lastToldAt) > REMIND_AFTER_MS
      if (!isDue || Object.keys(left).length === 0) return
      // Only a fresh record tells whether another device has chosen something else since.
      if (!isFresh) return void readAgain()
      lastToldAt = now()
      void tell(left).catch(() => {})
    },

    /** The application ends: without a keychain, or on a full disk, the next start can't tell the account any more. */
    async whenTold(): Promise<void> {
      if (!session.isOnDisk()) await Promise.allSettled(telling)
    },
  }
}
