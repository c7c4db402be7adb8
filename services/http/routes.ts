/*
 * Finds the handler for a method and path, and shapes the answers that handlers return.
 * createRouter splits the names of a route table once; the function it gives back walks that table
 * in the order of its keys on each lookup, so the first route that fits wins. Handlers get a Call,
 * or a SignedInCall where the account must be known, and hand back an Answer.
 */
import type { IncomingHttpHeaders } from 'node:http'

export interface Account {
  id: string
  email: string
  name: string
  /** Every account field by its name, as the auth library returns them. */
  fields: Record<string, unknown>
}

export interface Call {
  method: string
  path: string
  params: Record<string, string>
  query: URLSearchParams
  headers: IncomingHttpHeaders
  /** The body as bytes, and as a record when it is JSON (else an empty record). */
  bytes: Buffer
  body: Record<string, unknown>
}

export interface SignedInCall extends Call {
  account: Account
}

export interface Answer {
  status: number
  headers?: Record<string, string>
  cookies?: string[]
  body: string | Buffer
}

type Handler<C> = (call: C) => Answer | Promise<Answer>

/** Handlers by "METHOD /path"; a part of the path that begins with ":" matches any one part. */
export type Routes<C extends Call = SignedInCall> = Record<string, Handler<C>>

export const json = (body: unknown, status = 200): Answer => ({
  status,
  headers: { 'content-type': 'application/json' },
  body: JSON.stringify(body),
})

export const ok = (data: unknown, message?: string): Answer => json({ data, message })

/**
 * The extras are spread last, so they can add fields, such as the code that page scripts read, or
 * replace a default one.
 */
export const refuse = (status: number, message: string, more: Record<string, unknown> = {}): Answer =>
  json({ message, error: message, statusCode: status, ...more }, status)

export const html = (body: string, status = 200): Answer => ({
  status,
  headers: { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' },
  body,
})

export const text = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

interface Match<C> {
  handler: Handler<C>
  params: Record<string, string>
}

export function createRouter<C extends Call>(routes: Routes<C>) {
  const table = Object.entries(routes).map(([name, handler]) => {
    const [method = '', path = ''] = name.split(' ')
    return { method, parts: path.split('/'), handler }
  })
  return (method: string, path: string): Match<C> | null => {
    const parts = path.split('/')
    for (const route of table) {
      if (route.method !== method || route.parts.length !== parts.length) continue
      // A fresh record for each route keeps values from a failed try out of the next one.
      const params: Record<string, string> = {}
      const matches = route.parts.every((part, index) => {
        if (!part.startsWith(':')) return part === parts[index]
        // Decoded after the split, so "a%2Fb" stays one part and becomes "a/b".
        params[part.slice(1)] = decode(parts[index]!)
        // An empty part fills no parameter: "/style/" does not match "/style/:shareId".
        return parts[index] !== ''
      })
      if (matches) return { handler: route.handler, params }
    }
    return null
  }
}

/**
 * A malformed escape such as "%zz" makes decodeURIComponent throw; the raw part is used then.
 */
function decode(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    return part
  }
}
