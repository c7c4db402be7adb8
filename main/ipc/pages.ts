import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { decodeFrame, encodeFrame, type PageFrame, requestIn } from '../../shared/frames'
import type { Notifications, PageMessageName, PageMessages } from './notifications'
import type { Requests } from './requests'
import type { AuthFetchRequest } from './schemas/auth'

/** Four hours of samples and what travels with them. */
const MAX_FRAME_BYTES = 512 * 1024 * 1024
/** More than can arrive between the coming of a page and its first word. */
const MAX_STRANGERS = 1000
const SILENT_CALLER_MS = 2000

/** The backend's routes that make a text out of words or sound, both of which are still there afterwards. */
const MAKES_TEXT = /\/(transcription|process-everyday|transcribe-and-process|optimize)(\?|$)/

/**
 * Whether the application may end before the backend has answered, which may take as long as the network likes. What
 * was only to be read is no use to a page that has gone, and the next start sends what the account should have kept.
 */
function mayStayUnanswered([, channel, args]: PageFrame): boolean {
  if (channel !== 'auth-fetch') return channel === 'auth-update-user'
  const [address, request] = args as [string, AuthFetchRequest?]
  return /^(GET|HEAD)$/i.test(request?.method ?? 'GET') || MAKES_TEXT.test(address)
}

/** The core's line to one load of a page. */
export interface PageLink {
  /** Where the page finds the core. It opens once, and for nobody else: hand it only to that page. */
  readonly address: string
  /** Keeps what is sent until the page has opened its line. Does nothing after `close`. */
  send<C extends keyof Notifications>(channel: C, ...values: Notifications[C]): void
  sendUnchecked(channel: string, ...values: unknown[]): void
  /** The page is on its way out: it is told nothing more, and what it still says is heard. Its end ends the line. */
  close(): void
}

type MessageListener = (...values: unknown[]) => void

/** Serves the pages over loopback websockets, one for each load of a page; answers and notifications keep one order. */
export async function createPages({ call }: Pick<Requests, 'call'>) {
  const links = new Map<string, (socket: WebSocket) => void>()
  const listeners = new Map<string, Set<MessageListener>>()
  const answers = new Set<Promise<void>>()

  const server = createServer((_request, response) => response.writeHead(404).end())
  // A connection that names no page is closed after a while, and the oldest at once when there are too many: every user
  // of the computer can connect, and none of them may keep the page out.
  const strangers = new Set<Duplex>()
  server.on('connection', (caller) => {
    strangers.add(caller)
    caller.once('close', () => strangers.delete(caller))
    const [oldest] = strangers
    if (strangers.size > MAX_STRANGERS) oldest?.destroy()
  })
  server.timeout = SILENT_CALLER_MS
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: MAX_FRAME_BYTES,
    perMessageDeflate: false,
  })
  server.on('upgrade', (request, stream, head) => {
    const path = request.url ?? ''
    const connect = links.get(path)
    if (!connect) return stream.destroy()
    links.delete(path)
    strangers.delete(stream)
    sockets.handleUpgrade(request, stream, head, connect)
  })
  await new Promise<void>((done, fail) => {
    server.once('error', fail).listen(0, '127.0.0.1', done)
  })
  server.unref()
  const { port } = server.address() as AddressInfo

  function read(bytes: Buffer, reply: (frame: Uint8Array) => void): PageFrame | null {
    try {
      return decodeFrame<PageFrame>(bytes)
    } catch (error) {
      const request = requestIn(bytes)
      if (request !== null) reply(encodeFrame([request, `The request can't be read: ${error}`, undefined]))
      return null
    }
  }

  async function answer(reply: (frame: Uint8Array) => void, [request, channel, args]: PageFrame) {
    if (request === null) {
      for (const listener of listeners.get(channel) ?? []) listener(...args)
      return
    }
    let frame: Uint8Array
    try {
      frame = encodeFrame([request, null, await call(channel, args)])
    } catch (error) {
      frame = encodeFrame([request, `"${channel}" failed: ${error}`, undefined])
    }
    reply(frame)
  }

  function open(): PageLink {
    const path = `/${randomBytes(32).toString('base64url')}`
    let socket: WebSocket | null = null
    let waiting: Uint8Array[] | null = []
    let over = false

    const post = (frame: Uint8Array) => {
      if (socket) socket.send(frame)
      else waiting?.push(frame)
    }
    links.set(path, (opened) => {
      socket = opened
      opened.binaryType = 'nodebuffer'
      // A page that breaks off in mid-frame has gone; its link ends with it.
      opened.on('error', () => opened.terminate())
      opened.on('message', (data) => {
        const frame = read(data as Buffer, post)
        if (!frame) return
        const answering = answer(post, frame)
        if (mayStayUnanswered(frame)) return
        answers.add(answering)
        void answering.finally(() => answers.delete(answering))
      })
      for (const frame of waiting ?? []) opened.send(frame)
      waiting = null
    })

    const sendUnchecked = (channel: string, ...values: unknown[]) => {
      if (!over) post(encodeFrame([null, channel, values]))
    }
    return {
      address: `ws://127.0.0.1:${port}${path}`,
      send: sendUnchecked,
      sendUnchecked,
      close() {
        links.delete(path)
        waiting = null
        over = true
      },
    }
  }

  /** Hears what pages post without waiting for an answer. Returns the operation that stops it. */
  function onMessage<C extends PageMessageName>(channel: C, listener: (...values: PageMessages[C]) => void) {
    const known = listeners.get(channel) ?? new Set()
    listeners.set(channel, known.add(listener as MessageListener))
    return () => void known.delete(listener as MessageListener)
  }

  /** Resolves once every page has ended and all that it asked on its way out is done. */
  async function whenHeardOut(): Promise<void> {
    await Promise.all([...sockets.clients].map((client) => once(client, 'close')))
    await Promise.all(answers)
  }

  function close() {
    for (const client of sockets.clients) client.terminate()
    server.close()
  }

  return { open, onMessage, whenHeardOut, close }
}
export type Pages = Awaited<ReturnType<typeof createPages>>
