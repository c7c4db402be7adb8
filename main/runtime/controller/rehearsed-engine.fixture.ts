import { steadyNow } from '../../../shared/clock'
import type { DictationState, DictationStatePatch } from '../../ipc/schemas'
import { IDLE_STATE } from '../../speech/engine'
import type { EnginePort, SpokenTake } from '../ports'

export const later = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

const SAMPLES_PER_LETTER = 1000

export interface EngineScript {
  /** What it hears. Of a take all of this is as it was when the take began. */
  words: string
  /** How long the last word goes on after the release. */
  lastWordMs: number
  /** How long the speech service's handshake takes, from the beginning of a take. */
  connectMs: number
  engineStop: 'ok' | 'incomplete' | 'hangs'
  /** Why it can't hear all of it. */
  engineError?: string | null
}

/** An engine that hears what the script says, and tells every step from inside its own calls. */
export function createRehearsedEngine(now: EngineScript, note: (call: string) => void = () => {}) {
  let current: SpokenTake | null = null
  let sent = IDLE_STATE
  const engineListeners = new Set<(patch: DictationStatePatch) => void>()
  const publish = (patch: DictationStatePatch) => {
    sent = { ...sent, ...patch }
    for (const listener of engineListeners) listener(patch)
  }

  function begin(): SpokenTake {
    note('engine.start')
    const { words, connectMs, engineStop, engineError: error = null } = now
    const beganAt = steadyNow()
    const heard = { transcriptFinal: words, transcriptCombined: words }
    let state: DictationState = { ...IDLE_STATE, ...heard, status: 'starting' }
    const change = (patch: DictationStatePatch) => {
      state = { ...state, ...patch }
      if (current === take) publish(patch)
    }
    const isOver = () => state.status === 'idle'
    const take: SpokenTake = {
      getState: () => state,
      getSound: () =>
        new Int16Array(isOver() && !state.transcriptFinal ? 0 : words.length * SAMPLES_PER_LETTER),
      async release() {
        change({ status: 'stopping' })
        await later(now.lastWordMs)
      },
      async stop() {
        if (engineStop === 'hangs') await new Promise(() => {})
        await later(50 + Math.max(0, beganAt + connectMs - steadyNow()))
        change({ status: 'idle', error })
        return {
          text: words,
          incomplete: engineStop !== 'ok' || error !== null,
          audio: new Int16Array(words.length * SAMPLES_PER_LETTER),
        }
      },
      cancel() {
        if (!isOver()) note('engine.cancel')
        change({ ...IDLE_STATE })
      },
    }
    current = take
    publish(state)
    void later(0).then(() => {
      if (state.status === 'starting') change({ status: 'recording' })
    })
    return take
  }

  const engine: EnginePort = {
    getState: () => (current ? sent : IDLE_STATE),
    subscribe: (listener) => {
      engineListeners.add(listener)
      return () => engineListeners.delete(listener)
    },
    begin,
    prepare: () => note('engine.prepare'),
    cancel: async () => current?.cancel(),
    reset() {
      if (sent.status === 'idle' || sent.status === 'error') publish(IDLE_STATE)
    },
  }

  return { engine, publish }
}
