import type { ChildProcess } from 'node:child_process'
import { readMessages } from '../../../shared/lines'

/** Starts the speech program with pipes for its input, output and errors. */
export type SpawnSpeechProgram = () => ChildProcess

export type SpeechCommand =
  | { type: 'check-permission' | 'request-permission' | 'start-stream' | 'stop-stream' | 'cancel-stream' }
  | { type: 'append-audio'; audioBase64: string }

/** Which fields come depends on the type; none is sure to be there. */
export interface SpeechEvent {
  type: string
  message?: string
  text?: string
  final?: string
  interim?: string
  combined?: string
}

interface SpeechProgramEvents {
  onEvent(event: SpeechEvent): void
  /** The program is gone, or never came to life. Nothing follows. `exit` says how a running one ended. */
  onGone(error: Error, exit?: string): void
}

/** A program that hangs doesn't hear that it should end. */
const FORCE_KILL_MS = 1000

export const NO_SPEECH_DETECTED = 'No speech detected'

/** One run of the speech program. After `end` it says nothing more. */
export function startSpeechProgram(spawn: SpawnSpeechProgram, { onEvent, onGone }: SpeechProgramEvents) {
  const child = spawn()
  let isOurs = true

  const gone = (error: Error, exit?: string): void => {
    if (!isOurs) return
    end()
    onGone(error, exit)
  }
  function end(): void {
    isOurs = false
    if (child.killed) return
    child.kill('SIGTERM')
    const force = setTimeout(() => child.kill('SIGKILL'), FORCE_KILL_MS)
    force.unref()
    child.once('exit', () => clearTimeout(force))
  }

  child.on('error', ({ code }: NodeJS.ErrnoException) =>
    gone(new Error(`Apple Speech helper failed to start (${code}).`)),
  )
  child.on('exit', (code, signal) => {
    const exit = `(code=${code}, signal=${signal})`
    gone(new Error(`Apple Speech stopped unexpectedly ${exit}.`), exit)
  })
  child.stdin?.on('error', () => {})
  child.stderr?.resume()
  if (child.stdout) {
    readMessages<SpeechEvent>(child.stdout, (event) => {
      if (isOurs && typeof event.type === 'string') onEvent(event)
    })
  }

  return {
    send(command: SpeechCommand): void {
      if (isOurs) child.stdin?.write(`${JSON.stringify(command)}\n`)
    },
    end,
  }
}

export type SpeechProgram = ReturnType<typeof startSpeechProgram>

/** Samples from -1 to 1, 16 kHz, one channel. */
export function appendAudio(samples: Float32Array): SpeechCommand {
  const bytes = Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength)
  return { type: 'append-audio', audioBase64: bytes.toString('base64') }
}

export const speechErrorMessage = ({ message }: SpeechEvent): string => message || 'Apple Speech failed.'
