/*
 * Stores takes and their resulting texts in two tables, tied together by account and uid. Writing
 * and removing touch both tables and so run as transactions, while page reads the takes first and
 * then the results of each. A take is written once and not changed afterwards; further texts are
 * added as new results.
 */
import type { Database } from 'better-sqlite3'

export type TakeKind = 'dictate' | 'polish' | 'voice_command'

interface Take {
  uid: string
  at: string
  appName: string
  packageId: string
  platform: string
  type: TakeKind
}

interface Result {
  toneName: string
  processText: string
  at: string
  /** What a voice command was applied to, and the command as it was spoken. */
  rawWords?: string
  voiceCommand?: string
}

interface ResultRow extends Result {
  takeUid: string
}

/** The takes that an account keeps here for its other devices, each with every text that came of it. */
export function createHistoryStore(db: Database) {
  db.exec(`
    create table if not exists takes (
      userId text not null, uid text not null, at text not null, appName text not null, packageId text not null,
      platform text not null, type text not null, primary key (userId, uid));
    create index if not exists takesByTime on takes (userId, at);
    create table if not exists takeResults (
      userId text not null, takeUid text not null, at text not null, toneName text not null,
      processText text not null, rawWords text, voiceCommand text);
    create index if not exists resultsByTake on takeResults (userId, takeUid);
  `)
  const insertTake = db.prepare(`insert or ignore into takes values
    (@userId, @uid, @at, @appName, @packageId, @platform, @type)`)
  const insertResult = db.prepare(`insert into takeResults values
    (@userId, @takeUid, @at, @toneName, @processText, @rawWords, @voiceCommand)`)
  // The uid settles the order of takes with the same time, which a bulk upload can produce.
  // Without it, a take could show up on two pages or on none.
  const page = db.prepare<[string, number, number], Take>(
    'select * from takes where userId = ? order by at desc, uid limit ? offset ?',
  )
  // Results with the same time come in the order in which they were stored.
  const results = db.prepare<[string, string], ResultRow>(
    'select * from takeResults where userId = ? and takeUid = ? order by at, rowid',
  )
  const count = db.prepare<[string], { total: number }>(
    'select count(*) as total from takes where userId = ?',
  )

  return {
    /** A take that is there already keeps its results and gets these besides. */
    keep: db.transaction((userId: string, take: Take, texts: Result[]): void => {
      insertTake.run({ userId, ...take })
      for (const text of texts) {
        // The nulls stand first so that a text without these fields still fills every named
        // parameter, which better-sqlite3 insists on. The account and the take stand last so that
        // nothing in the text can replace them.
        insertResult.run({ rawWords: null, voiceCommand: null, ...text, userId, takeUid: take.uid })
      }
    }),
    /** Newest first. */
    page: (userId: string, limit: number, skip: number) =>
      page.all(userId, limit, skip).map((take) => ({ ...take, results: results.all(userId, take.uid) })),
    // A count gives one row even for an account without takes, so this is 0 and not a failure.
    count: (userId: string): number => count.get(userId)!.total,
    remove: db.transaction((userId: string, uid: string): boolean => {
      // The tables have no foreign key between them, so the results have to be deleted here or
      // they would stay behind. The answer depends on the take alone: false means that there was
      // none with this uid.
      db.prepare('delete from takeResults where userId = ? and takeUid = ?').run(userId, uid)
      return db.prepare('delete from takes where userId = ? and uid = ?').run(userId, uid).changes > 0
    }),
  }
}

export type HistoryStore = ReturnType<typeof createHistoryStore>
