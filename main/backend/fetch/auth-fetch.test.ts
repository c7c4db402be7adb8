/*
 * Runs the authenticated fetch against two real HTTP servers on loopback, so that headers,
 * redirects and bodies are checked as they cross the wire. The first server records each request
 * in shared variables and picks its reply by path; the second only counts its visits. Servers and
 * records are made anew before each test, and a test sets the cookie or the odd reply before it
 * calls.
 */
import { createServer, type IncomingMessage, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { httpFetch } from '../../../platform/http'
import { createAuthFetch, createBackendApiFetch, stripSessionToken } from './auth-fetch'

// Two real servers: the backend, and a stranger that must never be spoken to.
let backend: Server
let stranger: Server
let base: string
let strangerUrl: string
let seen: { method?: string; url?: string; headers: IncomingMessage['headers']; body: string }[]
let strangerSeen: number
let cookie: string
/**
 * What the path /odd answers. beforeEach does not set it, so a test that asks for that path must
 * do so first.
 */
let odd: { status: number; body: string }

const origin = (server: Server) => `http://127.0.0.1:${(server.address() as AddressInfo).port}`
/**
 * Port 0 lets the system pick a free port, so origin can read the address only after this promise
 * has resolved.
 */
const listen = (server: Server) => new Promise<void>((done) => server.listen(0, '127.0.0.1', done))

beforeEach(async () => {
  seen = []
  strangerSeen = 0
  cookie = 'session=1'
  backend = createServer(async (request, response) => {
    let body = ''
    // The body is read to its end before the request is recorded, so an entry in seen is complete
    // by the time the caller has its reply.
    for await (const chunk of request) body += chunk
    seen.push({ method: request.method, url: request.url, headers: request.headers, body })
    // A 307 keeps method and body, so a client that followed it would hand the posted words to the
    // other server.
    if (request.url === '/away') response.writeHead(307, { location: `${strangerUrl}/` }).end()
    else if (request.url === '/moved') response.writeHead(302, { location: '/api/auth/get-session' }).end()
    else if (request.url === '/odd') response.writeHead(odd.status).end(odd.body)
    else {
      // The default reply puts the session in two headers and at two depths of the JSON, so each
      // of these places has to be cleared.
      response.setHeader('set-cookie', 'secret')
      response.setHeader('set-auth-token', 'secret')
      response.end('{"token":"t","session":{"token":"t","id":1},"user":{}}')
    }
  })
  stranger = createServer((_, response) => {
    strangerSeen++
    response.end()
  })
  await Promise.all([listen(backend), listen(stranger)])
  base = origin(backend)
  strangerUrl = origin(stranger)
})
afterEach(() => {
  backend.close()
  stranger.close()
})

/**
 * The cookie is read through a getter, so a test may change it at any point before the call. The
 * slash at the end of the base address shows that only its origin counts.
 */
const authFetch = (clientKey = 'key') =>
  createAuthFetch({ backendBaseUrl: `${base}/`, clientKey, getCookie: () => cookie, fetch: httpFetch })

describe('a call of the backend', () => {
  it('carries session, client key and time zone, and comes back without the session', async () => {
    const reply = await authFetch()(`${base}/api/auth/get-session`, {
      headers: { Cookie: 'own', 'x-api-key': '' },
    })
    // The caller's own cookie gives way to the stored one, and the empty x-api-key counts as
    // missing and is filled in.
    expect(seen[0]?.headers).toMatchObject({
      cookie: 'session=1',
      'x-api-key': 'key',
      'x-timezone': expect.any(String),
    })
    expect(reply).toMatchObject({ ok: true, status: 200, body: '{"session":{"id":1},"user":{}}' })
    expect(Object.keys(reply.headers)).not.toContain('set-cookie')
    expect(Object.keys(reply.headers)).not.toContain('set-auth-token')
  })

  it("keeps the caller's own key and time zone", async () => {
    cookie = ''
    await authFetch('')(`${base}/x`, { headers: { 'X-Timezone': 'Mars/Base' } })
    await authFetch()(`${base}/x`, { headers: { 'X-API-KEY': 'own' } })
    expect(seen[0]?.headers).toMatchObject({ 'x-timezone': 'Mars/Base' })
    expect(seen[0]?.headers).not.toHaveProperty('x-api-key')
    expect(seen[0]?.headers).not.toHaveProperty('cookie')
    expect(seen[1]?.headers['x-api-key']).toBe('own')
  })

  it('sends bytes in place of text', async () => {
    await authFetch()(`${base}/x`, {
      method: 'POST',
      body: 'text',
      binaryBodyBase64: Buffer.from('bytes').toString('base64'),
    })
    expect(seen[0]).toMatchObject({ method: 'POST', body: 'bytes' })
  })

  it('goes nowhere else, not even by a redirect', async () => {
    // This one is refused before anything is sent. The next passes the first check, reaches the
    // backend and is refused at the second hop.
    await expect(authFetch()(`${strangerUrl}/`)).rejects.toThrow(`Blocked auth-fetch origin: ${strangerUrl}`)
    await expect(authFetch()(`${base}/away`, { method: 'POST', body: 'words' })).rejects.toThrow(
      'Blocked auth-fetch origin',
    )
    expect(strangerSeen).toBe(0)
  })

  it('follows a redirect within the backend', async () => {
    // A 302 after a POST is followed as a GET without a body, so the words must not turn up in the
    // second request.
    await authFetch()(`${base}/moved`, { method: 'POST', body: 'words' })
    expect(seen[1]).toMatchObject({ method: 'GET', url: '/api/auth/get-session', body: '' })
  })

  // Each row holds the status sent, the body sent and the status heard. A body that starts with <,
  // { or [ must parse as JSON, or the reply is heard as 502 whatever its status; a plain word or
  // an empty body keeps the status it came with.
  it.each([
    [200, '<h1>Back soon</h1>', 502],
    [200, '{"data":{"uid":', 502],
    [401, '<h1>Sign in to the hotel</h1>', 502],
    [404, '<!doctype html><pre>Cannot DELETE /odd</pre>', 502],
    [200, '', 200],
    [200, 'OK', 200],
    [404, 'Not Found', 404],
    [404, '{"message":"There is no such take."}', 404],
  ])('takes %i with %j for %i', async (status, body, heard) => {
    odd = { status, body }
    const reply = await authFetch()(`${base}/odd`, { method: 'DELETE' })
    expect(reply).toMatchObject({ status: heard, ok: heard === 200, body })
  })

  it('says "fetch failed" when nothing answers', async () => {
    // Closing the server stops new connections only; those still open are cut as well, so that
    // none of them can carry the request.
    backend.close()
    backend.closeAllConnections()
    await expect(createBackendApiFetch(authFetch())(`${base}/x`)).rejects.toThrow('fetch failed')
  })
})

it('takes out tokens and changes nothing else', () => {
  const cases = {
    '{"a": 1}': '{"a": 1}',
    'not "token" json': 'not "token" json',
    '"\\"token\\""': '"\\"token\\""',
    '[ {"id":1,"token":1} ]': '[{"id":1}]',
  }
  // The first and third bodies lack the exact text "token" in plain quotes and come back before
  // any parsing. The second fails to parse and is returned as it was. The last is written out
  // again by JSON.stringify, which is why its spaces vanish along with the token.
  for (const [body, stripped] of Object.entries(cases)) expect(stripSessionToken(body)).toBe(stripped)
})
