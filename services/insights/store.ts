import type { Database } from 'better-sqlite3'

/** One dictation, without its words: what the figures of the insights are made of. */
export interface Dictation {
  at: string
  words: number
  seconds: number
  app: string
  packageId: string
  /** The web site, where the program is a browser. */
  domain: string
}

/** Something that was mended in a text: a filler that was left out, or a word of the dictionary that was put right. */
interface Fix {
  kind: 'filler' | 'dictionary'
  said: string
  written: string
}

export interface CountedFix extends Fix {
  count: number
}

export function createInsightsStore(db: Database) {
  db.exec(`
    create table if not exists dictations (
      userId text not null, at text not null, words integer not null, seconds real not null, app text not null,
      packageId text not null, domain text not null);
    create index if not exists dictationsByTime on dictations (userId, at);
    create table if not exists fixes (
      userId text not null, at text not null, kind text not null, said text not null, written text not null);
    create index if not exists fixesByTime on fixes (userId, at);
  `)
  const insert = db.prepare(
    'insert into dictations values (@userId, @at, @words, @seconds, @app, @packageId, @domain)',
  )
  const insertFix = db.prepare('insert into fixes values (@userId, @at, @kind, @said, @written)')
  const since = db.prepare<[string, string], Dictation>(
    'select * from dictations where userId = ? and at >= ? order by at',
  )
  const fixes = db.prepare<[string, string], CountedFix>(
    `select kind, said, written, count(*) as count from fixes where userId = ? and at >= ?
      group by kind, said, written order by count desc, said`,
  )

  return {
    note: db.transaction((userId: string, dictation: Dictation, mended: Fix[]): void => {
      insert.run({ userId, ...dictation })
      for (const fix of mended) insertFix.run({ userId, at: dictation.at, ...fix })
    }),
    since: (userId: string, at: Date): Dictation[] => since.all(userId, at.toISOString()),
    fixesSince: (userId: string, at: Date): CountedFix[] => fixes.all(userId, at.toISOString()),
  }
}

export type InsightsStore = ReturnType<typeof createInsightsStore>
