import type { Database } from 'better-sqlite3'
import { type Call, json, ok, type Routes, refuse, text } from '../http/routes'
import { newUid } from '../names'

const MIN_DESCRIPTION_LENGTH = 20

/** Keeps what users write to the makers. `GET /control/support` reads it back, newest last. */
export function createSupport(db: Database, now: () => number) {
  db.exec(`create table if not exists support (
    uid text primary key, userId text not null, kind text not null, at text not null, content text not null)`)

  function keep(userId: string, kind: string, content: unknown) {
    const uid = newUid(kind)
    db.prepare('insert into support values (?, ?, ?, ?, ?)').run(
      uid,
      userId,
      kind,
      new Date(now()).toISOString(),
      JSON.stringify(content),
    )
    return ok({ uid })
  }
  const isDescribed = (body: Record<string, unknown>) =>
    text(body.description).length >= MIN_DESCRIPTION_LENGTH

  const signedIn: Routes = {
    'POST /report-issues': ({ account, body }) =>
      text(body.issueType) && isDescribed(body)
        ? keep(account.id, 'issue', body)
        : refuse(400, 'Name the type of the issue and describe it.'),
    'POST /feature-requests': ({ account, body }) =>
      text(body.area) && text(body.title) && isDescribed(body)
        ? keep(account.id, 'feature', body)
        : refuse(400, 'Name the area, give a title and describe the idea.'),
  }
  const open: Routes<Call> = {
    'GET /control/support': () =>
      json(
        db
          .prepare<[], { kind: string; userId: string; at: string; content: string }>(
            'select kind, userId, at, content from support order by rowid',
          )
          .all()
          .map(({ content, ...facts }) => ({ ...facts, ...JSON.parse(content) })),
      ),
  }
  return { signedIn, open }
}
