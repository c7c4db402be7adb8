// Questions that the speech program answers once, each in a process of its own.

import { SAMPLES_PER_MS } from '../../../shared/speech/samples'
import type { PermissionStatus } from '../../ipc/schemas'
import {
  appendAudio,
  NO_SPEECH_DETECTED,
  type SpawnSpeechProgram,
  type SpeechEvent,
  speechErrorMessage,
  startSpeechProgram,
} from './program'

const SPEECH_PERMISSION_STATUSES = ['granted', 'denied', 'restricted', 'not-determined', 'unknown'] as const
const CHECK_TIMEOUT_MS = 10_000
/** The user may take a while to answer. */
const REQUEST_TIMEOUT_MS = 300_000
const TRANSCRIBE_TIMEOUT_MS = 30_000
const PIECE_SAMPLES = 8192

interface OneShotDeps {
  /** Whether this desktop recognises speech; without it the program is never started. */
  available: boolean
  spawn: SpawnSpeechProgram
}

export function createOneShotSpeech({ available, spawn }: OneShotDeps) {
  /** Never fails: what can't be told is "unknown". */
  function checkSpeechAuthorization({ prompt }: { prompt: boolean }): Promise<PermissionStatus> {
    if (!available) return Promise.resolve('unknown')
    return new Promise((resolve) => {
      const settle = (status: PermissionStatus): void => {
        clearTimeout(timer)
        program.end()
        resolve(status)
      }
      const program = startSpeechProgram(spawn, {
        onEvent({ type, message }) {
          if (type !== 'permission-status') return
          settle(SPEECH_PERMISSION_STATUSES.find((status) => status === message) ?? 'unknown')
        },
        onGone: () => settle('unknown'),
      })
      const timer = setTimeout(() => settle('unknown'), prompt ? REQUEST_TIMEOUT_MS : CHECK_TIMEOUT_MS)
      program.send({ type: prompt ? 'request-permission' : 'check-permission' })
    })
  }

  /**
   * The text of a finished recording. Anything but a whole answer fails, since the recording is deleted after a
   * success.
   */
  function transcribeAudioWithAppleSpeech(audio: Float32Array): Promise<string> {
    if (!available) return Promise.reject(new Error('Apple Speech is available on macOS only.'))
    if (audio.length === 0) return Promise.resolve('')
    return new Promise((resolve, reject) => {
      let confirmed = ''
      let isSent = false
      const finish = (settle: () => void): void => {
        clearTimeout(timer)
        program.end()
        settle()
      }
      const fail = (error: Error): void => finish(() => reject(error))
      const succeed = (text: string): void => finish(() => resolve(text.trim()))

      function sendRecording(): void {
        if (isSent) return
        isSent = true
        for (let at = 0; at < audio.length; at += PIECE_SAMPLES)
          program.send(appendAudio(audio.subarray(at, at + PIECE_SAMPLES)))
        program.send({ type: 'stop-stream' })
      }

      const answers: Record<string, (event: SpeechEvent) => void> = {
        ready: sendRecording,
        update({ final }) {
          if (final) confirmed = final
        },
        stopped: ({ text }) => succeed(text || confirmed),
        cancelled: () => fail(new Error('Apple Speech stream cancelled.')),
        error(event) {
          if (event.message === NO_SPEECH_DETECTED) succeed(confirmed)
          else fail(new Error(speechErrorMessage(event)))
        },
      }
      const program = startSpeechProgram(spawn, {
        onEvent: (event) => answers[event.type]?.(event),
        onGone: fail,
      })
      // A long recording may take as long as it took to speak.
      const limit = Math.max(TRANSCRIBE_TIMEOUT_MS, audio.length / SAMPLES_PER_MS)
      const timer = setTimeout(() => fail(new Error('Apple Speech did not finish in time.')), limit)
      program.send({ type: 'start-stream' })
    })
  }

  return { checkSpeechAuthorization, transcribeAudioWithAppleSpeech }
}

export type OneShotSpeech = ReturnType<typeof createOneShotSpeech>
