/*
 * Keeps one row per account, package and style with how often that style was used, and serves the
 * rows over two routes. Building the routes creates the table first, since both statements are
 * prepared against it right after. The POST route checks the whole list and then writes it row by
 * row; the GET route reads the account's rows back, highest count first.
 */
import type { Database } from 'better-sqlite3'
import { toBackendUserUid } from '../../shared/account/uid'
import { asList, asRecord, finiteOrNull } from '../../shared/backend/read'
import { ok, type Routes, refuse, text } from '../http/routes'

interface Usage {
  packageId: string
  appPackageName: string
  toneUid: string
  rankCount: number
  updatedAt: number
}

/** How often a person used which style in which program, as their devices last counted it. */
export function styleUsageRoutes(db: Database, now: () => number): Routes {
  // The key leaves out the program's name, so a renamed program keeps its row. A later report
  // replaces the count and is not added to it: 5 followed by 7 leaves 7.
  db.exec(`create table if not exists styleUsage (
    userId text not null, packageId text not null, toneUid text not null, appPackageName text not null,
    rankCount integer not null, updatedAt integer not null, primary key (userId, packageId, toneUid))`)
  const write = db.prepare(`insert or replace into styleUsage values
    (@userId, @packageId, @toneUid, @appPackageName, @rankCount, @updatedAt)`)
  const all = db.prepare<[string], Usage>('select * from styleUsage where userId = ? order by rankCount desc')

  return {
    'GET /user/app-packages': ({ account }) => {
      const userUid = toBackendUserUid(account.id)
      const items = all
        .all(account.id)
        .map(({ packageId, appPackageName, toneUid, rankCount, updatedAt }) => ({
          userUid,
          packageId,
          appPackageName,
          toneUid,
          rankCount,
          updatedAt,
        }))
      return ok({ items, count: items.length })
    },

    'POST /user/app-packages': ({ account, body }) => {
      // An entry that is no record becomes an empty one and so fails the check below, which
      // refuses the entire list before anything is written.
      const items = asList(body.items).map((each) => asRecord(each) ?? {})
      const complete = items.every((item) => text(item.packageId) && text(item.toneUid))
      if (items.length === 0 || !complete) return refuse(400, 'Send a list of programs with their styles.')
      for (const item of items) {
        write.run({
          userId: account.id,
          packageId: text(item.packageId),
          toneUid: text(item.toneUid),
          appPackageName: text(item.appPackageName) || text(item.packageId),
          rankCount: finiteOrNull(item.rankCount) ?? 0,
          updatedAt: finiteOrNull(item.updatedAt) ?? now(),
        })
      }
      return ok({ count: items.length })
    },
  }
}
