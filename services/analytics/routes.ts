import { gunzipSync } from 'node:zlib'
import type { Database } from 'better-sqlite3'
import { type Answer, type Call, json, type Routes } from '../http/routes'

// The window's analytics client calls from a page of another origin.
const FROM_PAGES = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers': '*',
  'access-control-allow-methods': 'POST, GET',
}

const forPages = (answer: Answer): Answer => ({ ...answer, headers: { ...answer.headers, ...FROM_PAGES } })

/** Takes product-analytics events, single ones from the core and packed lists from the window. */
export function analyticsRoutes(db: Database, now: () => number): Routes<Call> {
  db.exec('create table if not exists events (at text not null, name text not null, content text not null)')
  const insert = db.prepare('insert into events values (?, ?, ?)')

  const preflight = () => forPages({ status: 204, body: '' })

  function take({ bytes }: Call): Answer {
    const packed = bytes[0] === 0x1f && bytes[1] === 0x8b
    const sent = JSON.parse((packed ? gunzipSync(bytes) : bytes).toString())
    for (const event of Array.isArray(sent) ? sent : (sent.batch ?? [sent]))
      insert.run(new Date(now()).toISOString(), String(event.event), JSON.stringify(event))
    return forPages(json({ status: 1 }))
  }

  return {
    'OPTIONS /i/v0/e/': preflight,
    'POST /i/v0/e/': take,
    'OPTIONS /e/': preflight,
    'POST /e/': take,
    'GET /control/events': () =>
      json(
        db
          .prepare<[], { content: string }>('select content from events order by rowid')
          .all()
          .map(({ content }) => JSON.parse(content)),
      ),
  }
}
