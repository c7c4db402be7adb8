import type { Database } from 'better-sqlite3'
import { DEFAULT_DAILY_LIMIT } from '../../shared/credits/balance'
import { DAY_MS } from '../../shared/durations'
import { canPay, type Pools, spend, walletOf } from './pools'
import { type Job, type Mode, type Price, priceOf } from './prices'

export const TRIAL_CREDITS = 5000
const TRIAL_DAYS = 14

interface Wallet extends Pools {
  trialGranted: number
  trialExpiresAt: string | null
  purchased: number
}

interface Charge {
  job: Job
  mode: Mode
  words: number
  /** The program the text was for. */
  app: string
}

export interface BookedCharge extends Charge, Pools {
  at: string
  credits: number
}

interface Row {
  daily: number
  /** The week that the free credits are for: the pool is called daily, and renewed every week. */
  dailyOn: string
  trial: number
  trialGranted: number
  trialExpiresAt: string | null
  paid: number
  purchased: number
}

export const startOfDay = (at: number): Date => new Date(Math.floor(at / DAY_MS) * DAY_MS)

/** Monday, as the application's week. */
export function startOfWeek(at: number): Date {
  const day = startOfDay(at)
  return new Date(day.getTime() - ((day.getUTCDay() + 6) % 7) * DAY_MS)
}

/** The credits of every account and what they were spent on. */
export function createLedger(db: Database, now: () => number) {
  db.exec(`
    create table if not exists wallets (
      userId text primary key, daily integer not null, dailyOn text not null, trial integer not null,
      trialGranted integer not null, trialExpiresAt text, paid integer not null, purchased integer not null);
    create table if not exists charges (
      userId text not null, at text not null, job text not null, mode text not null, words integer not null,
      app text not null, credits integer not null, daily integer not null, trial integer not null,
      paid integer not null);
    create index if not exists chargesByUser on charges (userId, at);
  `)
  const read = db.prepare<[string], Row>('select * from wallets where userId = ?')
  const write = db.prepare(`insert or replace into wallets values
    (@userId, @daily, @dailyOn, @trial, @trialGranted, @trialExpiresAt, @paid, @purchased)`)
  const book = db.prepare(`insert into charges values
    (@userId, @at, @job, @mode, @words, @app, @credits, @daily, @trial, @paid)`)
  const listSince = db.prepare<[string, string], BookedCharge>(
    'select * from charges where userId = ? and at >= ? order by at',
  )

  const thisWeek = (): string => startOfWeek(now()).toISOString()

  function open(userId: string): Row {
    const row = read.get(userId)
    if (!row) {
      const trialExpiresAt = new Date(now() + TRIAL_DAYS * DAY_MS).toISOString()
      const fresh = {
        trial: TRIAL_CREDITS,
        trialGranted: TRIAL_CREDITS,
        trialExpiresAt,
        paid: 0,
        purchased: 0,
      }
      const first = { daily: DEFAULT_DAILY_LIMIT, dailyOn: thisWeek(), ...fresh }
      write.run({ userId, ...first })
      return first
    }
    const expired = row.trialExpiresAt !== null && Date.parse(row.trialExpiresAt) <= now()
    return {
      ...row,
      trial: expired ? 0 : row.trial,
      ...(row.dailyOn === thisWeek() ? {} : { daily: DEFAULT_DAILY_LIMIT, dailyOn: thisWeek() }),
    }
  }

  const change = (userId: string, changes: Partial<Wallet>): void => {
    write.run({ userId, ...open(userId), ...changes })
  }

  return {
    wallet: (userId: string): Wallet => open(userId),
    /** Sets single pools, for a purchase or a test. */
    change,
    buy(userId: string, credits: number): void {
      const { paid, purchased } = open(userId)
      change(userId, { paid: paid + credits, purchased: purchased + credits })
    },
    /** Credits that somebody earned and did not pay for. */
    grant(userId: string, credits: number): void {
      change(userId, { paid: open(userId).paid + credits })
    },
    /** Books the price at once; null when no pool that may pay for it has anything left. */
    charge: db.transaction((userId: string, charge: Charge): { price: Price; pools: Pools } | null => {
      const before = open(userId)
      const price = priceOf(charge.job, charge.mode, charge.words)
      if (!canPay(before, price.dailyFirst)) return null
      const pools = spend(before, price)
      write.run({ userId, ...before, ...pools })
      book.run({
        userId,
        at: new Date(now()).toISOString(),
        ...charge,
        credits: before.daily - pools.daily + walletOf(before) - walletOf(pools),
        daily: before.daily - pools.daily,
        trial: before.trial - pools.trial,
        paid: before.paid - pools.paid,
      })
      return { price, pools }
    }),
    /** A take of the days before today. What is free in this week stays whole. */
    chargePast(userId: string, at: string, charge: Charge): void {
      const { credits, dailyFirst } = priceOf(charge.job, charge.mode, charge.words)
      const [daily, paid] = dailyFirst ? [credits, 0] : [0, credits]
      book.run({ userId, at, ...charge, credits, daily, trial: 0, paid })
      change(userId, { paid: open(userId).paid - paid })
    },
    chargesSince: (userId: string, since: Date): BookedCharge[] => listSince.all(userId, since.toISOString()),
  }
}

export type Ledger = ReturnType<typeof createLedger>
