import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { readMessages } from '../../shared/lines'
import { int16ToFloat32, pcmBufferToInt16 } from '../../shared/speech/samples'

/** Found from the sources and from the built services alike. */
const PROGRAM = fileURLToPath(new URL('../../out/services/recognizer.js', import.meta.url))

interface RecognitionEvents {
  /** Everything understood up to the last pause, and the current guess after it. */
  onText(confirmed: string, tentative: string): void
  onEnd(text: string): void
  onError(message: string): void
}

export type Recognition = ReturnType<typeof startRecognition>

/** What is learned of the voices that speak here. Another run of the service hears them anew. */
export function createVoices() {
  const folder = mkdtempSync(join(tmpdir(), 'voices-'))
  return { folder, forget: () => rmSync(folder, { recursive: true, force: true }) }
}

/** Understands one piece of speech, up to its `finish`, in a process of its own. */
export function startRecognition(voices: string, { onText, onEnd, onError }: RecognitionEvents) {
  const program = spawn('gjs', ['-m', PROGRAM, voices], { stdio: ['pipe', 'pipe', 'ignore'] })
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
export async function recognize(audio: Buffer): Promise<string> {
  const voices = createVoices()
  try {
    return await new Promise((resolve, reject) => {
      const recognition = startRecognition(voices.folder, {
        onText() {},
        onEnd: resolve,
        onError: (message) => reject(new Error(message)),
      })
      recognition.push(audio)
      recognition.finish()
    })
  } finally {
    voices.forget()
  }
}
