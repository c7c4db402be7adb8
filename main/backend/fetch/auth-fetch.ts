// Asks the backend, and only that, with the session that never leaves the core.

import { type HttpFetch, type HttpReply, redirectOf } from '../../../platform/http'
import { readTimeZone } from '../../../platform/time-zone'
import { type ApiFetch, applyTimezoneHeader, NO_WORD } from '../../../shared/backend/request'
import { parseJson } from '../../../shared/json'
import type { AuthFetchRequest, AuthFetchResponse } from '../../ipc/schemas'

interface AuthFetchDeps {
  backendBaseUrl: string
  clientKey: string
  /** The stored session cookie, or nothing when signed out. */
  getCookie(): string
  fetch: HttpFetch
  /** The backend refused the session: it may be over, or the route mistaken. */
  onUnauthorized?(): void
}

export const DEFAULT_BACKEND_URL = 'http://127.0.0.1:8000'

/** Reply headers that carry the session. */
const SESSION_HEADERS = ['set-auth-token', 'set-cookie']

const MAX_REDIRECTS = 20

export type AuthFetch = ReturnType<typeof createAuthFetch>

export function createAuthFetch({
  backendBaseUrl,
  clientKey,
  getCookie,
  fetch,
  onUnauthorized,
}: AuthFetchDeps) {
  function getAllowedOrigins(): Set<string> {
    const base = backendBaseUrl.trim()
    return new Set([new URL(URL.canParse(base) ? base : DEFAULT_BACKEND_URL).origin])
  }

  function mergeHeaders(given: Record<string, string> = {}): Record<string, string> {
    const headers = { ...given }
    const cookie = getCookie()
    if (cookie) {
      dropHeader(headers, 'cookie')
      headers.cookie = cookie
    }
    const key = clientKey.trim()
    if (key && !findHeader(headers, 'x-api-key')) {
      dropHeader(headers, 'x-api-key')
      headers['X-API-KEY'] = key
    }
    return applyTimezoneHeader(headers, readTimeZone())
  }

  async function authFetch(url: string, init: AuthFetchRequest = {}): Promise<AuthFetchResponse> {
    const headers = mergeHeaders(init.headers)
    let target = new URL(url)
    let method = init.method ?? 'GET'
    let body: string | Buffer | undefined =
      typeof init.binaryBodyBase64 === 'string' ? Buffer.from(init.binaryBodyBase64, 'base64') : init.body

    // Redirects are followed by hand: each hop must pass the guard, or a redirect would carry text, session
    // and client key to another origin.
    for (let hop = 0; ; hop++) {
      if (!getAllowedOrigins().has(target.origin))
        throw new Error(`Blocked auth-fetch origin: ${target.origin}`)
      const reply = await fetch(target, { method, headers, body })
      const next = redirectOf(target, reply.status, reply.headers)
      if (!next) return read(target, reply)
      if (hop === MAX_REDIRECTS) throw new TypeError('fetch failed: too many redirects')
      target = next
      if (reply.status === 303 || (method === 'POST' && reply.status < 303)) {
        method = 'GET'
        body = undefined
        dropHeader(headers, 'content-type')
      }
    }
  }

  function read(target: URL, { body, ...reply }: HttpReply): AuthFetchResponse {
    const headers = { ...reply.headers } as Record<string, string>
    for (const name of SESSION_HEADERS) delete headers[name]
    const status = isAnswer(body) ? reply.status : NO_WORD
    if (status === 401) onUnauthorized?.()
    return {
      ok: reply.ok && status !== NO_WORD,
      status,
      statusText: reply.statusText,
      headers,
      body: target.pathname.startsWith('/api/auth/') ? stripSessionToken(body) : body,
    }
  }

  return Object.assign(authFetch, { getAllowedOrigins, mergeHeaders })
}

/** The fetch that the core's own backend readers get. */
export function createBackendApiFetch(authFetch: AuthFetch): ApiFetch {
  return async (url, { method, headers, body } = {}) => {
    const reply = await authFetch(String(url), {
      method,
      headers,
      ...(typeof body === 'string' && { body }),
    })
    return {
      ok: reply.ok,
      status: reply.status,
      text: async () => reply.body,
      json: async () => JSON.parse(reply.body),
    }
  }
}

/** Takes every session's token out of an auth route's reply before it leaves this module. */
export function stripSessionToken(body: string): string {
  if (!body.includes('"token"')) return body
  try {
    const value = JSON.parse(body, (key, value) => (key === 'token' ? undefined : value))
    return typeof value === 'object' && value !== null ? JSON.stringify(value) : body
  } catch {
    return body
  }
}

/** The backend speaks JSON, or says no more than a word such as "OK". */
const isAnswer = (body: string): boolean => !/^[<{[]/.test(body.trim()) || parseJson(body) !== undefined

function findHeader(headers: Record<string, string>, name: string): string | undefined {
  return Object.entries(headers).find(([key, value]) => key.toLowerCase() === name && value)?.[1]
}

function dropHeader(headers: Record<string, string>, name: string): void {
  for (const key of Object.keys(headers)) if (key.toLowerCase() === name) delete headers[key]
}
