import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { readMessages } from '../../shared/lines'
import { int16ToFloat32, pcmBufferToInt16 } from '../../shared/speech/samples'

/** Found from the sources and from the built services alike. */
const PROGRAM = fileURLToPath(new URL('../../out/services/recognizer.js', import.meta.url))

interface RecognitionEvents {
  /** What will not change any more, and the current guess for what follows it. */
  onText(confirmed: string, tentative: string): void
  onEnd(text: string): void
  onError(message: string): void
}

export type Recognition = ReturnType<typeof startRecognition>

/** Understands one piece of speech, up to its `finish`, in a process of its own. */
export function startRecognition({ onText, onEnd, onError }: RecognitionEvents) {
  const program = spawn(process.execPath, [PROGRAM], { stdio: ['pipe', 'pipe', 'ignore'] })
  let settled = false

  const settle = (report: () => void): void => {
    if (settled) return
    settled = true
    program.kill()
    report()
  }
  const send = (command: Record<string, string>): void => {
    program.stdin.write(`${JSON.stringify(command)}\n`)
  }

  program.stdin.on('error', () => {})
  program.on('error', (error) => settle(() => onError(error.message)))
  program.on('exit', () => settle(() => onError('The recogniser stopped. Has it been built?')))
  readMessages<Record<string, string>>(program.stdout, ({ type, ...event }) => {
    const { final = '', interim = '', text = '', message = '' } = event
    if (type === 'update' && !settled) onText(final, interim)
    if (type === 'stopped') settle(() => onEnd(text))
    if (type === 'error') settle(() => (message === 'No speech detected' ? onEnd('') : onError(message)))
  })
  send({ type: 'start-stream' })

  return {
    /** 16-bit samples, 16 kHz, one channel. */
    push(audio: Buffer): void {
      const samples = int16ToFloat32(pcmBufferToInt16(audio))
      send({ type: 'append-audio', audioBase64: Buffer.from(samples.buffer).toString('base64') })
    },
    finish: (): void => send({ type: 'stop-stream' }),
    cancel: (): void => settle(() => {}),
  }
}

/** The words of a whole recording; empty when it holds none. */
export function recognize(audio: Buffer): Promise<string> {
  return new Promise((resolve, reject) => {
    const recognition = startRecognition({
      onText() {},
      onEnd: resolve,
      onError: (message) => reject(new Error(message)),
    })
    recognition.push(audio)
    recognition.finish()
  })
}
