import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import type { Encryption } from '../../../platform'

/** The user's record as the auth service gives it; only its id is certain. */
export type SessionUser = { id: string } & Record<string, unknown>

/** Cookies of the auth service; any other that its host may set is none of our business. */
const COOKIE_NAME = /^(?:__Secure-)?(?:wembrix-auth|better-auth)\b/

interface Cookie {
  value: string
  /** Epoch milliseconds; null for a cookie that lasts as long as the session. */
  expiresAt: number | null
}

interface StoredSession {
  cookies: Record<string, Cookie>
  /** Whose session it is, as the service last said. */
  user: SessionUser | null
  /** What they have chosen here and the service doesn't know yet. */
  choices?: Record<string, unknown>
  /** What the service may still have in place of each choice. Any other value comes from another device. */
  replacedByChoices?: Record<string, unknown[]>
}

const NOBODY: StoredSession = { cookies: {}, user: null }

interface SessionStoreDeps {
  /** Asked when first needed: the user-data folder is not known before start-up has chosen it. */
  file(): string
  encryption: Encryption
  now(): number
  log(level: 'warn', message: string, details: Record<string, unknown>): void
}

export type SessionStore = ReturnType<typeof createSessionStore>

/**
 * The signed-in session. It survives a restart only in the form that the user's keychain can open; without a
 * keychain it lives as long as the process.
 */
export function createSessionStore({ file, encryption, now, log }: SessionStoreDeps) {
  /** Null until the file could be read: the keychain may be opened later than the application. */
  let stored: StoredSession | null = null
  let isOnDisk = true
  let generation = 0

  function current(): StoredSession {
    if (stored) return stored
    if (!encryption.isAvailable()) return NOBODY
    stored = read()
    return stored
  }

  function read(): StoredSession {
    let sealed: Uint8Array
    try {
      sealed = readFileSync(file())
    } catch {
      return NOBODY
    }
    try {
      // Whatever else may have been written there, it must not keep the application from starting.
      const session: StoredSession = { ...NOBODY, ...JSON.parse(encryption.decrypt(sealed)) }
      return { ...session, user: session.user && { ...session.user, ...session.choices } }
    } catch (error) {
      log('warn', '[auth] the stored session cannot be opened', { error: String(error) })
      return NOBODY
    }
  }

  function write(next: StoredSession): void {
    stored = next
    isOnDisk = false
    const path = file()
    try {
      // A file that can't be replaced must not bring back an earlier user at the next start.
      if (Object.keys(next.cookies).length === 0 || !encryption.isAvailable())
        return rmSync(path, { force: true })
      writeFileSync(`${path}.tmp`, encryption.encrypt(JSON.stringify(next)), { mode: 0o600 })
      renameSync(`${path}.tmp`, path)
      isOnDisk = true
    } catch (error) {
      log('warn', '[auth] the session is kept in memory only', { error: String(error) })
    }
  }

  const isAlive = ({ expiresAt }: Cookie) => expiresAt === null || expiresAt > now()

  encryption.onAvailable(() => stored && write(stored))

  return {
    /**
     * The session as the value of a `cookie` header; empty when signed out. Whether it is too old is for the service to
     * say: this computer's clock may be wrong.
     */
    header: (): string =>
      Object.entries(current().cookies)
        .map(([name, { value }]) => `${name}=${value}`)
        .join('; '),

    /** Milliseconds until the last cookie has run out; infinite without any. */
    timeLeft(): number {
      const ends = Object.values(current().cookies)
        .filter(isAlive)
        .map(({ expiresAt }) => expiresAt ?? Number.POSITIVE_INFINITY)
      return ends.length > 0 ? Math.max(...ends) - now() : Number.POSITIVE_INFINITY
    },

    user: (): SessionUser | null => current().user,
    setUser(user: SessionUser): void {
      const { choices, user: former } = current()
      write({ ...current(), user, choices: former?.id === user.id ? choices : {} })
    },

    /** Whether the next start will find all of this. */
    isOnDisk: (): boolean => isOnDisk,

    choices: (): Record<string, unknown> => current().choices ?? {},
    replacedByChoices: (): Record<string, unknown[]> => current().replacedByChoices ?? {},
    setChoices(choices: Record<string, unknown>, replacedByChoices = current().replacedByChoices): void {
      if (JSON.stringify(choices) !== JSON.stringify(current().choices ?? {}))
        write({ ...current(), choices, replacedByChoices })
    },

    /** Counts sign-ins, sign-outs and changes: what was asked before the latest of them says nothing about now. */
    generation: (): number => generation,

    /** To be called when the session or its user's record has changed: answers still under way are outdated then. */
    renew(): void {
      generation += 1
    },

    /** Takes over the cookies of a reply. */
    keep(setCookies: string[]): void {
      const own = setCookies.map(parseSetCookie).filter(({ name }) => COOKIE_NAME.test(name))
      if (own.length === 0) return
      const cookies = { ...current().cookies }
      for (const { name, value, maxAge } of own) {
        if (value === '' || maxAge === 0) delete cookies[name]
        else cookies[name] = { value, expiresAt: maxAge === null ? null : now() + maxAge * 1000 }
      }
      write({ ...current(), cookies })
    },

    /** Ends the session here; a reply that is still under way can't bring it back. */
    clear(): void {
      generation += 1
      write(NOBODY)
    },
  }
}

function parseSetCookie(header: string): { name: string; value: string; maxAge: number | null } {
  const [pair = '', ...attributes] = header.split(';')
  const maxAge = attributes.map((each) => /^\s*max-age=(-?\d+)/i.exec(each)?.[1]).find(Boolean)
  const equals = pair.indexOf('=')
  return {
    name: pair.slice(0, equals).trim(),
    value: pair.slice(equals + 1).trim(),
    maxAge: maxAge === undefined ? null : Math.max(0, Number(maxAge)),
  }
}
