import type { Database } from 'better-sqlite3'
import { type Answer, type Call, html, json, type Routes, refuse } from '../http/routes'
import { filmPage, slides } from './films'

/** What a page of any origin may read: these files are everybody's. */
const publicly = (answer: Answer): Answer => ({
  ...answer,
  headers: { ...answer.headers, 'access-control-allow-origin': '*' },
})

const FILES: Record<string, unknown> = {
  '/content/see-in-action-slides.json': slides,
  '/desktop/update-policy': {
    minimumDesktopVersion: '1.0.0',
    downloadUrl: 'https://download.wembrix.example/desktop',
  },
}

/** The maker's public files, each of which a test or a demonstration can replace. */
export function createContent(db: Database) {
  db.exec('create table if not exists content (path text primary key, file text not null)')
  const stored = db.prepare<[string], { file: string }>('select file from content where path = ?')
  const read = (path: string): unknown => {
    const row = stored.get(path)
    return row ? JSON.parse(row.file) : FILES[path]
  }
  const file = ({ path }: Call): Answer => {
    const content = read(path)
    return publicly(content === undefined ? json({ message: 'There is no such file.' }, 404) : json(content))
  }
  const routes: Routes<Call> = {
    'GET /content/:name': file,
    'GET /desktop/update-policy': file,
    'GET /embed/:id': ({ params }) => {
      const page = filmPage(params.id!)
      return page ? html(page) : refuse(404, 'There is no such video.')
    },
  }
  return {
    routes,
    publish(path: string, content: unknown): void {
      db.prepare('insert or replace into content values (?, ?)').run(path, JSON.stringify(content))
    },
  }
}

export type Content = ReturnType<typeof createContent>
