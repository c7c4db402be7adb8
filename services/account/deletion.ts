import { randomInt } from 'node:crypto'
import type { Database } from 'better-sqlite3'
import { DAY_MS, MINUTE_MS } from '../../shared/durations'
import type { Auth, Mail } from '../auth/auth'
import type { Ledger } from '../credits/ledger'
import { type Call, ok, type Routes, refuse, text } from '../http/routes'
import type { Organizations } from './organizations'

const GRACE_DAYS = 30
const MAX_CYCLES = 3
const CODE_PAUSE_MS = 180_000
const CODE_LIFE_MS = 15 * MINUTE_MS
const CODE_TRIES = 5

interface Deletion {
  userId: string
  /** How often the account was deleted, this time included. */
  cycle: number
  /** Null once it was restored. */
  scheduledAt: string | null
  code: string | null
  codeSentAt: number
  triesLeft: number
}

/** Who has asked to be deleted, and until when they may think better of it. */
export function createDeletions(db: Database, now: () => number) {
  db.exec(`create table if not exists deletions (
    userId text primary key, cycle integer not null, scheduledAt text, code text,
    codeSentAt integer not null, triesLeft integer not null)`)
  const read = db.prepare<[string], Deletion>('select * from deletions where userId = ?')
  const write = db.prepare(`insert or replace into deletions values
    (@userId, @cycle, @scheduledAt, @code, @codeSentAt, @triesLeft)`)

  const cyclesOf = (userId: string): number => read.get(userId)?.cycle ?? 0
  const isRestorable = ({ cycle, scheduledAt }: Deletion): boolean =>
    scheduledAt !== null && cycle < MAX_CYCLES && Date.parse(scheduledAt) > now()
  const pending = (userId: string): Deletion | undefined => {
    const deletion = read.get(userId)
    return deletion?.scheduledAt ? deletion : undefined
  }

  return {
    pending,
    isRestorable,
    info(userId: string) {
      const deletionCycleCount = cyclesOf(userId)
      return {
        nextDeletionFinal: deletionCycleCount + 1 >= MAX_CYCLES,
        deletionCycleCount,
        maxCycles: MAX_CYCLES,
      }
    },
    schedule(userId: string) {
      const cycle = cyclesOf(userId) + 1
      const scheduledAt = new Date(now() + GRACE_DAYS * DAY_MS).toISOString()
      const deletion = { userId, cycle, scheduledAt, code: null, codeSentAt: 0, triesLeft: 0 }
      write.run(deletion)
      return { scheduledDeletionAt: scheduledAt, restorable: isRestorable(deletion), deletionCycle: cycle }
    },
    /** The code that restores the account; null while the last one is too young. */
    newCode(deletion: Deletion): string | null {
      if (now() - deletion.codeSentAt < CODE_PAUSE_MS) return null
      const code = String(randomInt(1_000_000)).padStart(6, '0')
      write.run({ ...deletion, code, codeSentAt: now(), triesLeft: CODE_TRIES })
      return code
    },
    restore(deletion: Deletion, code: string): boolean {
      const isValid = deletion.triesLeft > 0 && now() - deletion.codeSentAt < CODE_LIFE_MS
      const isRight = isValid && code === deletion.code
      const scheduledAt = isRight ? null : deletion.scheduledAt
      write.run({ ...deletion, scheduledAt, triesLeft: isRight ? 0 : deletion.triesLeft - 1 })
      return isRight
    },
  }
}

type Deletions = ReturnType<typeof createDeletions>

interface DeletionRouteOptions {
  deletions: Deletions
  organizations: Organizations
  ledger: Ledger
  auth: Auth
  url: string
  sendMail(mail: Mail): void
}

export function deletionRoutes(options: DeletionRouteOptions) {
  const { deletions, organizations, ledger, auth, url, sendMail } = options

  const signedIn: Routes = {
    'GET /account/deletion-info': ({ account }) => ok(deletions.info(account.id)),

    // The session goes on until the application ends it.
    'POST /account/delete': ({ account: { id }, body }) => {
      const { paid } = ledger.wallet(id)
      const no = (code: string, message: string, data?: unknown) => refuse(409, message, { code, data })
      if (deletions.pending(id)) return no('ALREADY_PENDING', 'This account is being deleted already.')
      if (organizations.leavesMembers(id)) return no('SOLE_ORG_OWNER', 'Somebody else must own it first.')
      if (paid < 0)
        return no('OUTSTANDING_DEBT', 'There is something left to pay.', { outstandingDebt: -paid })
      if (paid > 0 && body.acknowledgeForfeiture !== true) {
        return no('FORFEITURE_ACK_REQUIRED', 'There are credits left.', { creditBalance: paid })
      }
      ledger.change(id, { paid: 0 })
      return ok(deletions.schedule(id))
    },
  }

  const pendingOf = (email: unknown) => {
    const id = auth.idOf(text(email))
    return id ? deletions.pending(id) : undefined
  }
  // These need no session: a deleted account can't be signed in to.
  const open: Routes<Call> = {
    'GET /account/deletion-status': ({ query }) => {
      const deletion = pendingOf(query.get('email'))
      return ok({
        pending: deletion !== undefined,
        scheduledDeletionAt: deletion?.scheduledAt ?? null,
        restorable: deletion !== undefined && deletions.isRestorable(deletion),
      })
    },

    'POST /account/restore/request': ({ body }) => {
      const deletion = pendingOf(body.email)
      const data = { retryAfterSec: CODE_PAUSE_MS / 1000 }
      if (deletion && deletions.isRestorable(deletion)) {
        const code = deletions.newCode(deletion)
        if (!code) return refuse(429, 'A code is on its way. Look into your mailbox.', { data })
        const subject = `${code} is your code to get your account back`
        sendMail({ to: auth.emailOf(deletion.userId), subject, link: `${url}/sign-in` })
      }
      return ok(data)
    },

    'POST /account/restore/confirm': ({ body }) => {
      const deletion = pendingOf(body.email)
      if (deletion && deletions.isRestorable(deletion) && deletions.restore(deletion, text(body.otp))) {
        return ok(null, 'Welcome back.')
      }
      return refuse(400, 'This code is not valid any more, or not the right one.', { code: 'INVALID_CODE' })
    },
  }
  return { signedIn, open }
}
