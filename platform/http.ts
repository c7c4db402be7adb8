// HTTP by Node's plain client. Its `fetch` takes 5 MB for as long as the core runs, and 50 ms when it is first called.

import { Agent, type IncomingHttpHeaders, type IncomingMessage, request } from 'node:http'
import { Agent as SecureAgent, request as secureRequest } from 'node:https'
import { setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net'
import { promisify } from 'node:util'
import { brotliDecompress, gunzip } from 'node:zlib'

export interface HttpRequest {
  method?: string
  headers?: Record<string, string>
  body?: string | Uint8Array
  signal?: AbortSignal
}

export interface HttpReply {
  ok: boolean
  status: number
  statusText: string
  headers: IncomingHttpHeaders
  body: string
}

/** Rejects with "fetch failed" unless the whole reply arrives. A redirect is a reply like any other. */
export type HttpFetch = (url: string | URL, init?: HttpRequest) => Promise<HttpReply>

/** A reply whose body is still to come. */
export type HttpStream = AsyncIterable<Uint8Array> & Pick<IncomingMessage, 'statusCode' | 'headers'>

const CONNECT_TIMEOUT_MS = 10_000
const SILENCE_TIMEOUT_MS = 300_000
/** How long each address of a server is tried: a first packet that was lost is sent again after 1 s. */
const ADDRESS_TIMEOUT_MS = 1500
const MAX_REDIRECTS = 20
const REDIRECTS = [301, 302, 303, 307, 308]
/** Many servers close a connection that rests for 5 s, and would miss a request that is on its way by then. */
const resting = { keepAlive: true, timeout: 4000 }
const agent = new Agent(resting)
const secureAgent = new SecureAgent(resting)

// Node's own 250 ms are less than a far or poor connection takes. This also holds for websockets.
setDefaultAutoSelectFamilyAttemptTimeout(ADDRESS_TIMEOUT_MS)

const unpacking = new Map([
  ['gzip', promisify<Buffer, Buffer>(gunzip)],
  ['br', promisify<Buffer, Buffer>(brotliDecompress)],
])

export const isSuccess = (status: number | undefined): boolean => Math.floor(Number(status) / 100) === 2

export const httpFetch: HttpFetch = async (url, init = {}) => {
  try {
    const reply = await send(url, { ...init, headers: { 'accept-encoding': 'gzip, br', ...init.headers } })
    const { statusCode: status = 0, statusMessage: statusText = '', headers } = reply
    const chunks: Buffer[] = []
    for await (const chunk of reply) chunks.push(chunk)
    const sent = Buffer.concat(chunks)
    const unpack = sent.length > 0 && unpacking.get(headers['content-encoding'] ?? '')
    const bytes = unpack ? await unpack(sent) : sent
    return { ok: isSuccess(status), status, statusText, headers, body: new TextDecoder().decode(bytes) }
  } catch (cause) {
    // Callers know every failure of the network by this name.
    throw new TypeError('fetch failed', { cause })
  }
}

/** Asks for something large. Redirects are followed. */
export async function httpOpen(url: string | URL, signal?: AbortSignal): Promise<HttpStream> {
  let target = new URL(url)
  for (let hop = 0; hop <= MAX_REDIRECTS; hop++) {
    const reply = await send(target, { signal })
    const next = redirectOf(target, reply.statusCode, reply.headers)
    if (!next) return reply
    reply.resume()
    target = next
  }
  throw new Error('Too many redirects')
}

/** Where the reply to a request of `url` sends whoever asked. */
export function redirectOf(
  url: URL,
  status: number | undefined,
  { location }: IncomingHttpHeaders,
): URL | null {
  return location && REDIRECTS.includes(Number(status)) ? new URL(location, url) : null
}

function send(url: string | URL, init: HttpRequest): Promise<IncomingMessage> {
  const { method = 'GET', headers, body, signal } = init
  return new Promise((resolve, reject) => {
    let isAnswered = false
    const target = new URL(url)
    const isSecure = target.protocol === 'https:'
    const sent = (isSecure ? secureRequest : request)(target, {
      agent: isSecure ? secureAgent : agent,
      method,
      headers: {
        // Some gateways turn away whoever gives no name.
        'user-agent': 'Wembrix',
        ...headers,
        ...(body !== undefined && { 'content-length': Buffer.byteLength(body) }),
      },
      signal,
      timeout: SILENCE_TIMEOUT_MS,
    })
    const giveUp = () => sent.destroy(new Error('The server does not answer'))
    sent.on('timeout', giveUp)
    sent.on('socket', (socket) => {
      if (!socket.connecting) return
      const timer = setTimeout(giveUp, CONNECT_TIMEOUT_MS)
      for (const event of [isSecure ? 'secureConnect' : 'connect', 'close'])
        socket.once(event, () => clearTimeout(timer))
    })
    sent.on('error', (error: NodeJS.ErrnoException) => {
      // The server closed a resting connection just then. Only what changes nothing may be asked twice.
      const isMissed = sent.reusedSocket && error.code === 'ECONNRESET' && !isAnswered
      if (isMissed && ['GET', 'HEAD'].includes(method)) resolve(send(url, init))
      else reject(error)
    })
    sent.on('response', (reply) => {
      isAnswered = true
      // Node takes a reply to HEAD without a length for one that ends with its connection, and closes that.
      if (method === 'HEAD' && reply.httpVersion === '1.1')
        sent.shouldKeepAlive = reply.headers.connection?.toLowerCase() !== 'close'
      resolve(reply)
    })
    sent.end(body)
  })
}
