import { createListeners } from '../../platform/listeners'
import type { RuntimeClock, TimerHandle } from '../../shared/clock'
import { pcmBufferToInt16 } from '../../shared/speech/samples'
import { createPcmWaveformMeter, DEFAULT_WAVEFORM_UPDATE_RATE_MS } from '../../shared/speech/waveform'
import type {
  DictationStartOptions,
  DictationState,
  DictationStatePatch,
  DictationStopResult,
  TranscriptionMode,
} from '../ipc/schemas'
import type { NativeCapture } from './capture/native-capture'
import { type DictationSession, isLive, type MicrophonePort, type PublishChange } from './session'

export interface DictationEngineDeps {
  capture: Pick<NativeCapture, 'start' | 'stop' | 'onChunk' | 'onInterrupted'>
  getMode(): TranscriptionMode
  createSessions(
    mic: MicrophonePort,
    onChange: PublishChange,
  ): { cloud: DictationSession; apple: DictationSession }
  clock: RuntimeClock
}

/** One and the same list, so that a meter at rest is published once. */
const EMPTY_SAMPLES: number[] = []
const NO_DEVICE = 'No microphone device was found.'

/** Records and transcribes one take at a time, and tells its listeners what changed. */
export class DictationEngine {
  private readonly cloud: DictationSession
  private readonly apple: DictationSession
  /** Runs, or last ran, a take: a change of mode waits for the next one. */
  private pinned: DictationSession
  private readonly meter = createPcmWaveformMeter()
  private readonly changed = createListeners<[DictationStatePatch]>()
  private deviceLabel: string | null = null
  private audioLevel = 0
  private audioSamples = EMPTY_SAMPLES
  private sent: DictationStatePatch = {}
  private emitTimer: TimerHandle | undefined
  private lastEmitAt = 0

  constructor(private readonly deps: DictationEngineDeps) {
    const mic: MicrophonePort = { open: () => this.openMic(), close: () => void deps.capture.stop() }
    const sessions = deps.createSessions(mic, (immediate) => this.schedule(immediate))
    this.cloud = sessions.cloud
    this.apple = sessions.apple
    this.pinned = this.sessionOfMode()
    deps.capture.onChunk((chunk) => this.handleChunk(chunk))
    deps.capture.onInterrupted(({ code }) => {
      const message =
        code === 'no-input-device'
          ? NO_DEVICE
          : `The microphone stopped during recording (${code || 'unknown'}).`
      this.pinned.failCapture(message)
    })
  }

  getState(): DictationState {
    const { audioLevel, audioSamples } = this
    return { ...this.pinned.getState(), audioLevel, audioSamples }
  }

  /** Patches arrive synchronously, also from inside `start`, `stop`, `cancel` and `reset`. */
  subscribe = this.changed.add

  /** Ignored during a take. A failure is told by the state. */
  async start({ deviceLabel, model, language, userUid }: DictationStartOptions = {}): Promise<void> {
    if (isLive(this.pinned.getState().status)) return
    this.pinned = this.sessionOfMode()
    this.deviceLabel = deviceLabel?.trim() || null
    this.meter.reset()
    await this.pinned.start({ model, language, userUid })
  }

  async stop(): Promise<DictationStopResult> {
    const session = this.pinned
    const text = await session.stop()
    return { text, incomplete: session.lastStopIncomplete(), audio: session.getCapturedAudio() }
  }

  cancel = (): Promise<void> => this.pinned.cancel()
  reset = (): void => this.pinned.reset()
  getCapturedAudio = (from?: number) => this.pinned.getCapturedAudio(from)
  releaseCapturedAudio = (): void => this.pinned.releaseCapturedAudio()
  /** For the next take, whose mode may differ from the last one's. */
  prepare = (userUid: string | null): void => this.sessionOfMode().prepare(userUid)

  private sessionOfMode(): DictationSession {
    return this.deps.getMode() === 'soniox' ? this.cloud : this.apple
  }

  private openMic(): Promise<void> {
    return this.deps.capture.start({ deviceLabel: this.deviceLabel }).catch((error) => {
      throw new Error(describeCaptureError(error))
    })
  }

  private handleChunk(chunk: Uint8Array): void {
    if (!this.pinned.isCapturing()) return
    const samples = pcmBufferToInt16(chunk)
    this.pinned.pushAudio(samples)
    const frame = this.meter.push(samples, this.deps.clock.now())
    if (!frame) return
    this.audioLevel = frame.level
    this.audioSamples = frame.samples
    this.schedule(false)
  }

  private schedule(immediate: boolean): void {
    if (immediate) return this.emit()
    const { clock } = this.deps
    const wait = DEFAULT_WAVEFORM_UPDATE_RATE_MS - (clock.now() - this.lastEmitAt)
    this.emitTimer ??= clock.setTimeout(() => this.emit(), Math.max(0, wait))
  }

  private emit(): void {
    const { clock } = this.deps
    clock.clearTimeout(this.emitTimer)
    this.emitTimer = undefined
    this.lastEmitAt = clock.now()
    if (!isLive(this.pinned.getState().status)) {
      this.audioLevel = 0
      this.audioSamples = EMPTY_SAMPLES
    }
    const state = this.getState()
    const changed = Object.entries(state).filter(
      ([name, value]) => this.sent[name as keyof DictationState] !== value,
    )
    if (changed.length === 0) return
    this.sent = state
    const patch: DictationStatePatch = Object.fromEntries(changed)
    this.changed.emit(patch)
  }
}

function describeCaptureError(error: unknown): string {
  const { code, message } = Object(error) as { code?: unknown; message?: unknown }
  if (code === 'permission-denied') return 'Microphone permission was denied.'
  if (code === 'no-input-device') return NO_DEVICE
  return typeof message === 'string' && message ? message : 'Failed to start recording.'
}
