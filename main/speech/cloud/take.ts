import type { SessionState } from '../session'
import type { Connection } from './connection'
import type { TranscriptPair } from './protocol'

type Failure = Pick<SessionState, 'error' | 'quotaError' | 'rescue'>
/** What belongs to one take. The next take gets a new one, so nothing late can reach it. */
export interface Take extends Failure {
  transcript: TranscriptPair
  captured: Int16Array[]
  /** Sound that waits for the connection. */
  preRoll: { at: number; samples: Int16Array }[]
  /** Some sound was too old to be sent when the connection came. */
  skippedAudio: boolean
  lastVoiceAt: number
  lastChunkLevel: number
  lastChunkAt: number
  /** So long sound gathered before it came: at a stop as much may still be on its way. */
  longestChunkMs: number
  capturing: boolean
  micOpen: boolean
  /** Key and microphone are there: a stop has something to finalize. */
  active: boolean
  /** The stop that is under way. */
  stopping: Promise<string> | null
  /** The end was never confirmed. */
  incomplete: boolean
  /** A stop, a cancel or a failure has taken over from the start. */
  over: boolean
  endStart(): void
  startEnded: Promise<void>
  connection: Connection | null
  /** The connection takes sound. Stays pending when it never does. */
  connected: Promise<void>
  isConnected: boolean
}

export function createTake(): Take {
  let endStart = (): void => {}
  const startEnded = new Promise<void>((resolve) => {
    endStart = resolve
  })
  return {
    error: null,
    quotaError: null,
    rescue: null,
    transcript: { final: '', interim: '' },
    captured: [],
    preRoll: [],
    skippedAudio: false,
    lastVoiceAt: 0,
    lastChunkLevel: 0,
    lastChunkAt: 0,
    longestChunkMs: 0,
    capturing: false,
    micOpen: false,
    active: false,
    stopping: null,
    incomplete: false,
    over: false,
    endStart,
    startEnded,
    connection: null,
    connected: new Promise(() => {}),
    isConnected: false,
  }
}
