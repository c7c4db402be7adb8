import type { StreamUpdate } from '../../ipc/schemas'
import {
  appendAudio,
  NO_SPEECH_DETECTED,
  type SpawnSpeechProgram,
  type SpeechEvent,
  type SpeechProgram,
  speechErrorMessage,
  startSpeechProgram,
} from './program'

const READY_TIMEOUT_MS = 10_000
/** Long enough for a slow machine to work through what it has heard, and shorter than the user's patience. */
const STOP_TIMEOUT_MS = 15_000
const NOT_STARTED =
  'Apple Speech did not start. Check Speech Recognition access in System Settings → Privacy & Security.'

interface SpeechStreamResult {
  text: string
  /** Why the text may lack its end; null when it is whole. */
  error: string | null
}

interface Stream {
  program: SpeechProgram
  finalText: string
  /** All words, also those that may still change: better than none when the program fails. */
  heardText: string
  onUpdate(update: StreamUpdate): void
  onError?(message: string): void
  start: { resolve(): void; reject(error: Error): void } | null
  stop: ((result: SpeechStreamResult) => void) | null
}

/** Recognises speech on this device while it is spoken: one stream at a time, each with its own process. */
export class MacosSpeechService {
  private stream: Stream | null = null

  constructor(private readonly deps: { available: boolean; spawn: SpawnSpeechProgram }) {}

  /**
   * Resolves when the stream takes sound, and ends one that is still running. `onError` is for failures that
   * neither a start nor a stop can report.
   */
  async startStream(onUpdate: Stream['onUpdate'], onError?: Stream['onError']): Promise<void> {
    if (!this.deps.available) throw new Error('Apple Speech is available on macOS only.')
    // Not waited for: a second call at the same time must find the stream of this one.
    void this.cancelStream()
    let timer: NodeJS.Timeout | undefined
    try {
      await new Promise<void>((resolve, reject) => {
        const program = startSpeechProgram(this.deps.spawn, {
          onEvent: (event) => this.handleEvent(stream, event),
          onGone: (error, exit) => {
            const isEarly = stream.start !== null && exit
            this.fail(stream, isEarly ? `Apple Speech helper exited before ready ${exit}` : error.message)
          },
        })
        const stream: Stream = {
          program,
          finalText: '',
          heardText: '',
          onUpdate,
          onError,
          start: { resolve, reject },
          stop: null,
        }
        this.stream = stream
        timer = setTimeout(() => this.fail(stream, NOT_STARTED), READY_TIMEOUT_MS)
        program.send({ type: 'start-stream' })
      })
    } finally {
      clearTimeout(timer)
    }
  }

  async streamAudio(samples: Float32Array): Promise<void> {
    this.stream?.program.send(appendAudio(samples))
  }

  /** The whole text, or what was heard of it and why the rest is missing. */
  stopStream(): Promise<SpeechStreamResult> {
    const { stream } = this
    if (!stream) return Promise.resolve({ text: '', error: null })
    return new Promise((resolve) => {
      const timer = setTimeout(
        () => this.fail(stream, 'Apple Speech did not finish in time.'),
        STOP_TIMEOUT_MS,
      )
      stream.stop = (result) => {
        clearTimeout(timer)
        resolve(result)
      }
      stream.program.send({ type: 'stop-stream' })
    })
  }

  async cancelStream(): Promise<void> {
    const { stream } = this
    if (!stream) return
    stream.program.send({ type: 'cancel-stream' })
    stream.onError = undefined
    this.fail(stream, 'Apple Speech stream cancelled.')
  }

  private handleEvent(stream: Stream, event: SpeechEvent): void {
    const { final = '', interim = '', combined = '' } = event
    switch (event.type) {
      case 'ready':
        stream.start?.resolve()
        stream.start = null
        return
      case 'update':
        stream.finalText = final
        stream.heardText = combined || final
        stream.onUpdate({ final, interim, combined })
        return
      case 'stopped':
        stream.finalText = event.text ?? stream.finalText
        return this.complete(stream)
      case 'cancelled':
        return this.complete(stream)
      case 'error':
        if (event.message === NO_SPEECH_DETECTED) this.complete(stream)
        else this.fail(stream, speechErrorMessage(event))
    }
  }

  private complete(stream: Stream): void {
    this.forget(stream)
    stream.stop?.({ text: stream.finalText.trim(), error: null })
  }

  private fail(stream: Stream, message: string): void {
    this.forget(stream)
    if (stream.start) stream.start.reject(new Error(message))
    else if (stream.stop) stream.stop({ text: stream.heardText.trim(), error: message })
    else stream.onError?.(message)
  }

  private forget(stream: Stream): void {
    stream.program.end()
    if (this.stream === stream) this.stream = null
  }
}
