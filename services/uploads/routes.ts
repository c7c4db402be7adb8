/*
 * Stores recordings through links that carry their own permission. A signed-in caller asks for a
 * link, whose query holds an expiry and an HMAC over name and expiry; the open PUT route computes
 * the same HMAC again and needs no account. Notes about recordings go into a table of their own,
 * through a signed-in route.
 */
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { Database } from 'better-sqlite3'
import { MINUTE_MS } from '../../shared/durations'
import { type Call, ok, type Routes, refuse, text } from '../http/routes'

const LINK_LIFETIME_MS = 15 * MINUTE_MS

/** An object store for recordings: whoever holds a signed link may put one file there. */
export function createUploads(db: Database, url: string, now: () => number) {
  db.exec(`
    create table if not exists recordings (name text primary key, type text not null, bytes blob not null);
    create table if not exists recordingNotes (uid text primary key, userId text not null, content text not null);
  `)
  // Made anew on each call, so links signed before a restart stop working.
  const secret = randomBytes(32)
  // The line break keeps the parts apart: without it, name "a1" with expiry "2" would sign like
  // name "a" with expiry "12".
  const sign = (name: string, expires: string): Buffer =>
    createHmac('sha256', secret).update(`${name}\n${expires}`).digest()

  const signedIn: Routes = {
    'POST /audio-upload/presigned-url': ({ account, body }) => {
      const fileName = text(body.fileName)
      // Without slashes or blanks the name stays a single segment of the path in the link.
      if (!/^[\w.-]{1,200}$/.test(fileName)) return refuse(400, 'The file name is not usable.')
      const name = `${account.id}-${fileName}`
      const expires = String(now() + LINK_LIFETIME_MS)
      const query = new URLSearchParams({ expires, signature: sign(name, expires).toString('hex') })
      return ok({ url: `${url}/recordings/${name}?${query}`, r2Url: `${url}/recordings/${name}` })
    },

    'POST /audio-analytics/': ({ account, body }) => {
      if (!Array.isArray(body.records)) return refuse(400, 'Send a list of records.')
      const insert = db.prepare('insert or replace into recordingNotes values (?, ?, ?)')
      for (const record of body.records) insert.run(text(record?.uid), account.id, JSON.stringify(record))
      return ok({ received: body.records.length })
    },
  }

  const open: Routes<Call> = {
    'PUT /recordings/:name': ({ params, query, headers, bytes }) => {
      const name = params.name!
      const expires = query.get('expires') ?? ''
      const given = Buffer.from(query.get('signature') ?? '', 'hex')
      const expected = sign(name, expires)
      // The lengths are compared first because `timingSafeEqual` throws when they differ.
      const valid = given.length === expected.length && timingSafeEqual(given, expected)
      if (!valid || Number(expires) < now()) return refuse(403, 'This link is not valid, or not any more.')
      const type = headers['content-type'] ?? 'application/octet-stream'
      db.prepare('insert or replace into recordings values (?, ?, ?)').run(name, type, bytes)
      return { status: 200, body: '' }
    },
  }
  return { signedIn, open }
}
