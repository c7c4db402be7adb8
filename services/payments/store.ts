import { randomBytes } from 'node:crypto'
import type { Database } from 'better-sqlite3'
import type { Ledger } from '../credits/ledger'
import type { Pack } from './packs'

export interface Payment {
  uid: string
  userId: string
  planCode: string
  credits: number
  /** In hundredths of a rupee. */
  amount: number
  /** "open" until the person has paid, or the payment was refused. */
  status: 'open' | 'paid' | 'failed'
  at: string
}

/** Every checkout that was opened, and what became of it. */
export function createPayments(db: Database, ledger: Ledger, now: () => number) {
  db.exec(`
    create table if not exists payments (
      uid text primary key, userId text not null, planCode text not null, credits integer not null,
      amount integer not null, status text not null, at text not null, isReported integer not null default 0);
    create index if not exists paymentsByUser on payments (userId, at);
  `)
  const isoNow = (): string => new Date(now()).toISOString()
  const read = db.prepare<[string], Payment>('select * from payments where uid = ?')
  const add = db.prepare(`insert into payments values
    (@uid, @userId, @planCode, @credits, @amount, @status, @at, @isReported)`)
  const end = db.prepare("update payments set status = ?, at = ? where uid = ? and status = 'open'")
  const closed = "from payments where userId = ? and status != 'open'"
  const count = db.prepare<[string], { total: number }>(`select count(*) as total ${closed}`)
  const list = db.prepare<[string, number, number], Payment>(
    `select * ${closed} order by at desc, rowid desc limit ? offset ?`,
  )
  const report = db.prepare<[string], { credits: number }>(
    "update payments set isReported = 1 where userId = ? and status = 'paid' and isReported = 0 returning credits",
  )

  function keep(userId: string, { planCode, credits, amount }: Pack, more: Partial<Payment> = {}): string {
    // Whoever has the address of a checkout may pay there: nobody can guess it.
    const uid = randomBytes(16).toString('hex')
    const isReported = more.status ? 1 : 0
    add.run({ uid, userId, planCode, credits, amount, status: 'open', at: isoNow(), isReported, ...more })
    return uid
  }

  return {
    open: (userId: string, pack: Pack): string => keep(userId, pack),
    find: (uid: string): Payment | undefined => read.get(uid),
    /** Credits the wallet with the very first payment, however often the page is sent. */
    settle: db.transaction((uid: string, status: 'paid' | 'failed'): Payment | undefined => {
      const isFirst = end.run(status, isoNow(), uid).changes === 1
      const payment = read.get(uid)
      if (payment && isFirst && status === 'paid') ledger.buy(payment.userId, payment.credits)
      return payment
    }),
    /** The payments that nobody was told of yet. */
    reconcile(userId: string): { paid: number; creditsAdded: number } {
      const settled = report.all(userId)
      const creditsAdded = settled.reduce((total, { credits }) => total + credits, 0)
      return { paid: settled.length, creditsAdded }
    },
    page: (userId: string, page: number, limit: number) => ({
      payments: list.all(userId, limit, (page - 1) * limit),
      total: count.get(userId)!.total,
    }),
    /** For an account that has bought something before today. */
    keepPast(userId: string, pack: Pack, at: string, status: 'paid' | 'failed'): void {
      keep(userId, pack, { at, status })
      if (status === 'paid') ledger.buy(userId, pack.credits)
    },
  }
}

export type Payments = ReturnType<typeof createPayments>
