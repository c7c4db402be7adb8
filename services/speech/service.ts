import type { IncomingMessage, Server } from 'node:http'
import type { Duplex } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { type WebSocket, WebSocketServer } from 'ws'
import { converse } from './conversation'
import type { SpeechFaults } from './faults'

export type { SpeechFaults } from './faults'

export const SPEECH_PATH = '/transcribe-websocket'

interface SpeechServiceOptions {
  server: Server
  /** Whether this is a key that was handed out and still holds. */
  acceptsKey(key: string): boolean
  /** One entry for each event of a take. Never the key, never the words. */
  log(entry: Record<string, unknown>): void
}

/** Turns the sound of a websocket into words while it arrives. */
export function createSpeechService({ server, acceptsKey, log }: SpeechServiceOptions) {
  const sockets = new WebSocketServer({ noServer: true })
  let faults: SpeechFaults = {}

  async function upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    if (new URL(request.url ?? '/', 'http://localhost').pathname !== SPEECH_PATH) return void socket.destroy()
    const ownFaults = faults
    socket.on('error', () => {})
    if (ownFaults.handshakeDelayMs) await sleep(ownFaults.handshakeDelayMs)
    if (socket.destroyed) return
    sockets.handleUpgrade(request, socket, head, (opened: WebSocket) =>
      converse(opened, { faults: ownFaults, acceptsKey, log }),
    )
  }
  server.on('upgrade', upgrade)

  return {
    /** Replaces all faults; `{}` heals the service. */
    setFaults(next: SpeechFaults): void {
      faults = next
    },
    openSockets: (): number => sockets.clients.size,
    close(): void {
      server.off('upgrade', upgrade)
      for (const socket of sockets.clients) socket.terminate()
    },
  }
}

export type SpeechService = ReturnType<typeof createSpeechService>
