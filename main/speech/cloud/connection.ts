import type { WebSocket } from 'ws'
import { type RuntimeClock, raceTimeout, steadyNow } from '../../../shared/clock'
import { pcmBytes, SAMPLES_PER_MS } from '../../../shared/speech/samples'
import type { Transcript } from '../recognizer'
import {
  applySonioxMessage,
  buildSonioxStartConfig,
  FINALIZE_MESSAGE,
  parseSonioxMessage,
  type SonioxStartOptions,
} from './protocol'

const SONIOX_OPEN_TIMEOUT_MS = 12_000
const SONIOX_FINALIZE_POLL_MS = 50
/** No answer and no progress of the upload for this long: nothing more will come. */
const SONIOX_FINALIZE_STALL_MS = 1500
const SONIOX_FINALIZE_MAX_WAIT_MS = 3000
/** After the end of the sound, so that the service has taken note of it before the socket closes. */
const SONIOX_CANCEL_PAUSE_MS = 40
const UNAUTHORIZED = 401

/** Only "fin" means that the service has heard everything. */
export type FinalizeExit = 'fin' | 'stall' | 'max' | 'closed'

interface ConnectionDeps {
  /** A websocket that is about to open. */
  socket: WebSocket
  start: SonioxStartOptions
  clock: RuntimeClock
  onTranscript(transcript: Transcript): void
  onServerError(message: string, code: number | undefined): void
  /** The first answer is that the key does not hold: nothing was heard yet. */
  onKeyRefused(message: string): void
  /** Not called for a close that was asked for here. */
  onLost(code: number): void
}

/** One take's websocket to the speech service. */
export function openConnection({ socket, start, clock, ...events }: ConnectionDeps) {
  let transcript: Transcript = { final: '', interim: '' }
  let isOurs = true
  let finalizeConfirmed = false
  let endFinalizeWait = (): void => {}
  const sent = { chunks: 0, bytes: 0 }
  const server = { lastMessageAt: 0, audioMs: 0 }
  /** By then the service has worked through all that it was sent: it is at least as fast as whoever speaks. */
  let busyUntil = 0

  const opened = new Promise<void>((resolve, reject) => {
    const refuse = (message: string): void => {
      clock.clearTimeout(timer)
      reject(new Error(message))
    }
    const timer = clock.setTimeout(
      () => refuse('The connection timed out while opening.'),
      SONIOX_OPEN_TIMEOUT_MS,
    )
    socket.once('open', () => {
      clock.clearTimeout(timer)
      try {
        socket.send(JSON.stringify(buildSonioxStartConfig(start)))
        resolve()
      } catch (error) {
        reject(error instanceof Error ? error : new Error('Failed to start transcription.'))
      }
    })
    socket.once('error', (error) => refuse(error.message))
    socket.once('close', (code) => refuse(`The connection was closed before open (code ${code}).`))
  })
  let hasOpened = false
  opened.then(
    () => {
      hasOpened = true
    },
    () => {},
  )

  // Without a listener an error after the handshake would end the process; the close that follows says enough.
  socket.on('error', () => {})
  socket.on('close', (code) => {
    endFinalizeWait()
    if (isOurs && hasOpened) events.onLost(code)
  })
  socket.on('message', (data) => {
    const message = isOurs ? parseSonioxMessage(String(data)) : null
    if (!message) return
    const isFirst = server.lastMessageAt === 0
    server.lastMessageAt = steadyNow()
    if (typeof message.total_audio_proc_ms === 'number') server.audioMs = message.total_audio_proc_ms
    const next = applySonioxMessage(transcript, message)
    if (next.error !== null) {
      endFinalizeWait()
      if (isFirst && message.error_code === UNAUTHORIZED) return events.onKeyRefused(next.error)
      return events.onServerError(next.error, message.error_code)
    }
    const changed =
      next.transcript.final !== transcript.final || next.transcript.interim !== transcript.interim
    transcript = next.transcript
    if (changed) events.onTranscript(transcript)
    if (!next.finalizeConfirmed) return
    finalizeConfirmed = true
    endFinalizeWait()
  })

  function send(frame: string | Uint8Array): boolean {
    if (!isOurs || socket.readyState !== socket.OPEN) return false
    try {
      socket.send(frame)
      return true
    } catch {
      return false
    }
  }

  async function waitForConfirmation(ended: Promise<boolean>): Promise<FinalizeExit> {
    const startedAt = steadyNow()
    let progressAt = startedAt
    let waiting = socket.bufferedAmount
    while (!(await raceTimeout(clock, ended, SONIOX_FINALIZE_POLL_MS, false))) {
      const now = steadyNow()
      if (socket.bufferedAmount < waiting) progressAt = now
      waiting = socket.bufferedAmount
      if (now - Math.max(server.lastMessageAt, progressAt) >= SONIOX_FINALIZE_STALL_MS) return 'stall'
      if (now - Math.max(startedAt, busyUntil) >= SONIOX_FINALIZE_MAX_WAIT_MS) return 'max'
    }
    return finalizeConfirmed ? 'fin' : 'closed'
  }

  const endAudio = (): boolean => send(new Uint8Array())

  /** From here on the socket says nothing more. */
  function close({ pauseMs = 0 } = {}): void {
    isOurs = false
    endFinalizeWait()
    if (pauseMs > 0) clock.setTimeout(() => socket.close(1000), pauseMs)
    else socket.close(1000)
  }

  return {
    /** Settles with the handshake; the start message is then on its way. */
    opened,
    sent,
    server,
    bufferedBytes: () => socket.bufferedAmount,

    sendAudio(samples: Int16Array): void {
      if (!send(pcmBytes(samples))) return
      sent.chunks++
      sent.bytes += samples.byteLength
      busyUntil = Math.max(busyUntil, steadyNow()) + samples.length / SAMPLES_PER_MS
    },

    /** Asks for the last words and waits for them, within limits. */
    async finalize(): Promise<FinalizeExit> {
      finalizeConfirmed = false
      const ended = new Promise<boolean>((resolve) => {
        endFinalizeWait = () => resolve(true)
      })
      // A socket that is closing already takes no question: then its end is the answer.
      send(FINALIZE_MESSAGE)
      return waitForConfirmation(ended)
    },

    endAudio,
    close,
    /** Closes a connection whose words nobody wants any more. */
    cancel: (): void => close({ pauseMs: endAudio() ? SONIOX_CANCEL_PAUSE_MS : 0 }),
  }
}

export type Connection = ReturnType<typeof openConnection>
