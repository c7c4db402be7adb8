import { type CoreFrame, decodeFrame, encodeFrame, type PageFrame } from '../shared/frames'

type Listener = (...values: unknown[]) => void
const CLOSED = 'The line to the core is closed'

interface Waiting {
  resolve(value: unknown): void
  reject(error: Error): void
}

/** The page's end of the line to the core: named requests with one answer each, and named notifications. */
export function createEndpoint(address: string, onBroken: () => void) {
  const socket = new WebSocket(address)
  socket.binaryType = 'arraybuffer'

  const listeners = new Map<string, Set<Listener>>()
  const waiting = new Map<number, Waiting>()
  let lastRequest = 0

  // What the page asks before the line is open goes out in its order as soon as that is open.
  const early: PageFrame[] = []
  const send = (frame: PageFrame) => {
    if (socket.readyState === WebSocket.CONNECTING) early.push(frame)
    else socket.send(encodeFrame(frame))
  }
  socket.onopen = () => {
    for (const frame of early.splice(0)) socket.send(encodeFrame(frame))
  }
  socket.onclose = ({ wasClean }) => {
    for (const { reject } of waiting.values()) reject(new Error(CLOSED))
    waiting.clear()
    if (!wasClean) onBroken()
  }

  socket.onmessage = ({ data }: { data: ArrayBuffer }) => {
    const frame = decodeFrame<CoreFrame>(new Uint8Array(data))
    if (frame[0] === null) {
      const [, channel, values] = frame
      for (const listener of listeners.get(channel) ?? []) listener(...values)
      return
    }
    const [request, error, value] = frame
    const asked = waiting.get(request)
    waiting.delete(request)
    if (error === null) asked?.resolve(value)
    else asked?.reject(new Error(error))
  }

  return {
    invoke: (channel: string, ...args: unknown[]) =>
      new Promise<unknown>((resolve, reject) => {
        if (socket.readyState > WebSocket.OPEN) return reject(new Error(CLOSED))
        const request = ++lastRequest
        send([request, channel, args])
        waiting.set(request, { resolve, reject })
      }),
    post: (channel: string, ...values: unknown[]) => send([null, channel, values]),
    on(channel: string, listener: Listener) {
      const known = listeners.get(channel) ?? new Set()
      listeners.set(channel, known.add(listener))
    },
    off: (channel: string, listener: Listener) => void listeners.get(channel)?.delete(listener),
  }
}
export type Endpoint = ReturnType<typeof createEndpoint>
