import type { DictationState, DictationStatePatch } from '../../ipc/schemas'
import type { EnginePort } from '../ports'

export const later = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

const IDLE: DictationState = {
  status: 'idle',
  error: null,
  quotaError: null,
  transcriptFinal: '',
  transcriptInterim: '',
  transcriptCombined: '',
  lastVoiceAt: 0,
  rescue: null,
  audioLevel: 0,
  audioSamples: [],
}

export interface EngineScript {
  /** What it hears. */
  words: string
  /** How long the speech service's handshake takes. */
  connectMs: number
  engineStop: 'ok' | 'incomplete' | 'fails' | 'hangs'
}

/** An engine that hears what the script says, and tells every step from inside its own calls. */
export function createRehearsedEngine(now: EngineScript, note: (call: string) => void = () => {}) {
  let state = IDLE
  let takeNumber = 0
  const engineListeners = new Set<(patch: DictationStatePatch) => void>()
  const publish = (patch: DictationStatePatch) => {
    state = { ...state, ...patch }
    for (const listener of engineListeners) listener(patch)
  }
  const isBusy = () => state.status !== 'idle' && state.status !== 'error'
  const audio = () => new Int16Array(now.words.length)
  const engine: EnginePort = {
    getState: () => state,
    subscribe: (listener) => {
      engineListeners.add(listener)
      return () => engineListeners.delete(listener)
    },
    async start() {
      if (isBusy()) return
      note('engine.start')
      const take = ++takeNumber
      publish({ ...IDLE, status: 'starting' })
      await later(now.connectMs)
      if (take === takeNumber && state.status === 'starting') {
        const heard = { transcriptFinal: now.words, transcriptCombined: now.words }
        publish({ status: 'recording', ...heard, lastVoiceAt: Date.now() })
      }
    },
    async stop() {
      publish({ status: 'stopping' })
      if (now.engineStop === 'hangs') await new Promise(() => {})
      await later(50)
      publish({ status: 'idle' })
      if (now.engineStop === 'fails') throw new Error('speech program gone')
      return { text: now.words, incomplete: now.engineStop === 'incomplete', audio: audio() }
    },
    async cancel() {
      note('engine.cancel')
      takeNumber++
      publish({ ...IDLE })
    },
    reset: () => {
      if (!isBusy()) publish({ transcriptFinal: '', transcriptCombined: '', error: null })
    },
    prepare: () => note('engine.prepare'),
    getCapturedAudio: audio,
    releaseCapturedAudio: () => {},
  }

  return { engine, publish }
}
