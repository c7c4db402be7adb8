/*
 * Stores feedback as JSON under a kind and notes on the account when a rating prompt was last
 * dealt with. All feedback goes through keep; the routes check the input first, and list reads the
 * kinds asked for, with the stored fields spread beside the row's own. A scored answer is both
 * kept and noted, whereas closing a prompt is just noted.
 */
import type { Database } from 'better-sqlite3'
import { json, ok, type Routes, refuse, text } from '../http/routes'
import { newUid } from '../names'

const PROMPTS = ['csat', 'nps']

/** Keeps what users say to the makers. */
export function createFeedback(db: Database, now: () => number) {
  db.exec(`create table if not exists feedback (
    uid text primary key, userId text not null, kind text not null, at text not null, content text not null)`)
  const isoNow = (): string => new Date(now()).toISOString()

  // Sending a known uid again replaces the time and the content but not the kind. The condition on
  // userId leaves a row of another account untouched.
  function keep(userId: string, kind: string, content: unknown, uid = newUid('feedback')): string {
    db.prepare(
      `insert into feedback values (?, ?, ?, ?, ?) on conflict (uid)
        do update set at = excluded.at, content = excluded.content where userId = excluded.userId`,
    ).run(uid, userId, kind, isoNow(), JSON.stringify(content))
    return uid
  }

  /** Newest last. */
  const list = (kinds: string[]) =>
    db
      .prepare<[], { kind: string; userId: string; at: string; content: string }>(
        'select kind, userId, at, content from feedback order by rowid',
      )
      .all()
      .filter(({ kind }) => kinds.includes(kind))
      .map(({ content, ...facts }) => ({ ...facts, ...JSON.parse(content) }))

  /** The application reads from the account when each prompt was last answered or closed. */
  function noteAction(userId: string, prompt: string): void {
    // The prompt becomes part of a JSON path, so callers check it against PROMPTS first. The inner
    // json call stores an object rather than a quoted string, and coalesce gives an account
    // without ratings an empty object to start from.
    db.prepare("update user set ratings = json_set(coalesce(ratings, '{}'), ?, json(?)) where id = ?").run(
      `$.${prompt}`,
      JSON.stringify({ lastActionAt: isoNow() }),
      userId,
    )
  }

  const routes: Routes = {
    'POST /transcription-feedback': ({ account, body }) => {
      if (typeof body.isAccurate !== 'boolean') return refuse(400, 'Say whether the text was right.')
      // The uid names the row and is kept out of the content. An empty one becomes undefined
      // below, so that keep makes a new uid.
      const { uid, ...content } = body
      return ok({ uid: keep(account.id, 'transcription', content, text(uid) || undefined) })
    },

    'POST /product-feedback': ({ account, body }) => {
      const prompt = text(body.prompt)
      if (!PROMPTS.includes(prompt) || typeof body.score !== 'number') return refuse(400, 'Send a score.')
      noteAction(account.id, prompt)
      return ok({ uid: keep(account.id, prompt, body) })
    },

    'POST /rating-prompts/action': ({ account, body }) => {
      const prompt = text(body.prompt)
      if (!PROMPTS.includes(prompt)) return refuse(400, 'There is no such prompt.')
      noteAction(account.id, prompt)
      return json({ data: { prompt } })
    },
  }
  return { routes, keep, list }
}

export type Feedback = ReturnType<typeof createFeedback>
