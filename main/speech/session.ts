import type { DictationState } from '../ipc/schemas'

export type SessionState = Omit<DictationState, 'audioLevel' | 'audioSamples'>
export type SessionStatus = SessionState['status']

export interface SessionStartOptions {
  model?: string
  language?: string
  userUid?: string | null
}

/** The microphone, as the engine lends it to a session. */
export interface MicrophonePort {
  /** Resolves when sound comes in; rejects with a text for the user. */
  open(): Promise<void>
  close(): void
}

/** Now, for what the user must see at once; otherwise together with the next frame of the meter. */
export type PublishChange = (immediate: boolean) => void

/** One way to turn a take into text. Every failure is told by the state: no operation rejects. */
export interface DictationSession {
  getState(): SessionState
  /** Whether incoming sound is wanted. */
  isCapturing(): boolean
  /** Whether the end of the last take was never confirmed. */
  lastStopIncomplete(): boolean
  /** The take's sound, from this sample on, until it is released or the next take starts. */
  getCapturedAudio(from?: number): Int16Array<ArrayBuffer>
  /** Ignored during a take, as `reset` is. */
  releaseCapturedAudio(): void
  /** Forgets texts, errors and sound. */
  reset(): void
  /** Warms up for a take that may be about to start. */
  prepare(userUid: string | null): void
  /** The microphone is gone. */
  failCapture(message: string): void
  pushAudio(samples: Int16Array): void
  /** Resolves when the take is recording, or is not going to. */
  start(options: SessionStartOptions): Promise<void>
  /** Ends the take and answers with its text. */
  stop(): Promise<string>
  /** Ends the take and forgets its text. */
  cancel(): Promise<void>
}

export const isLive = (status: SessionStatus): boolean =>
  status === 'starting' || status === 'recording' || status === 'stopping'
