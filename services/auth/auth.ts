import { randomBytes } from 'node:crypto'
import type { IncomingHttpHeaders } from 'node:http'
import { electron } from '@better-auth/electron'
import { betterAuth } from 'better-auth'
import { APIError } from 'better-auth/api'
import { getMigrations } from 'better-auth/db/migration'
import type { Database } from 'better-sqlite3'
import type { Account, Answer, Call } from '../http/routes'
import { userFields } from './user-fields'

/** The address by which the desktop application names itself; it sends no web origin. */
const DESKTOP_ORIGIN = 'ai.wembrix.voice:/'

/** There is no mail server here: whoever sends mails writes them into the log. */
export interface Mail {
  to: string
  subject: string
  link: string
}

interface AuthOptions {
  db: Database
  /** Where this server is reached, both for the auth routes and for the web pages. */
  url: string
  sendMail(mail: Mail): void
  /** Whether somebody has asked to be deleted: then they may not sign in. */
  isLeaving(userId: string): boolean
}

export async function createAuth({ db, url, sendMail, isLeaving }: AuthOptions) {
  const auth = betterAuth({
    baseURL: url,
    basePath: '/api/auth',
    secret: ownSecret(db),
    database: db,
    trustedOrigins: [DESKTOP_ORIGIN, url, url.replace('127.0.0.1', 'localhost')],
    user: { additionalFields: userFields },
    emailAndPassword: {
      enabled: true,
      minPasswordLength: 8,
      sendResetPassword: async ({ user, url: link }) => {
        sendMail({ to: user.email, subject: 'Choose a new password', link })
      },
    },
    databaseHooks: {
      // Nobody can open a mail sent from here, so an address counts as confirmed when it registers.
      user: { create: { before: async (user) => ({ data: { ...user, emailVerified: true } }) } },
      session: {
        create: {
          async before({ userId }) {
            if (!isLeaving(userId)) return
            const message = 'This account is scheduled for deletion.'
            throw new APIError('FORBIDDEN', { code: 'DELETION_SCHEDULED', message })
          },
        },
      },
    },
    advanced: {
      cookiePrefix: 'wembrix-auth',
      database: { generateId: () => randomBytes(12).toString('hex') },
    },
    rateLimit: { enabled: false },
    telemetry: { enabled: false },
    logger: { disabled: true },
    plugins: [electron({ clientID: 'wembrix-voice', cookiePrefix: 'wembrix-auth' })],
  })
  const { runMigrations } = await getMigrations(auth.options)
  await runMigrations()

  const byId = db.prepare<[string], { name: string; email: string }>(
    'select name, email from user where id = ?',
  )
  const byEmail = db.prepare<[string], { id: string }>('select id from user where email = ?')

  return {
    /** Answers a request to one of the auth library's own routes. */
    async answer({ method, path, query, headers, bytes }: Call): Promise<Answer> {
      const search = query.size > 0 ? `?${query}` : ''
      const body = method === 'GET' || method === 'HEAD' ? undefined : new Uint8Array(bytes)
      const request = new Request(`${url}${path}${search}`, { method, headers: toHeaders(headers), body })
      const reply = await auth.handler(request)
      return {
        status: reply.status,
        headers: Object.fromEntries(reply.headers),
        cookies: reply.headers.getSetCookie(),
        body: Buffer.from(await reply.arrayBuffer()),
      }
    },
    /** Who makes a call, by its session cookie. */
    async accountOf({ headers }: Call): Promise<Account | null> {
      const session = await auth.api.getSession({ headers: toHeaders(headers) })
      if (!session) return null
      const { id, email, name } = session.user
      return { id, email, name, fields: session.user }
    },
    async register(name: string, email: string, password: string): Promise<string> {
      const { user } = await auth.api.signUpEmail({ body: { name, email, password } })
      return user.id
    },
    nameOf: (id: string): string => byId.get(id)?.name ?? '',
    emailOf: (id: string): string => byId.get(id)?.email ?? '',
    idOf: (email: string): string | undefined => byEmail.get(email.trim().toLowerCase())?.id,
  }
}

export type Auth = Awaited<ReturnType<typeof createAuth>>

/** Signs the session cookies; made once and kept with the data, so that sessions outlive a restart. */
function ownSecret(db: Database): string {
  db.exec('create table if not exists secrets (name text primary key, value text not null)')
  db.prepare('insert or ignore into secrets values (?, ?)').run('auth', randomBytes(32).toString('hex'))
  return db.prepare<[], { value: string }>("select value from secrets where name = 'auth'").get()!.value
}

const toHeaders = (headers: IncomingHttpHeaders): Headers =>
  new Headers(
    Object.entries(headers).flatMap(([name, value]): [string, string][] =>
      value === undefined ? [] : [[name, String(value)]],
    ),
  )
