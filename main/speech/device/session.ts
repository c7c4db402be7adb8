/*
 * Records one take at a time: the microphone's sound is kept here and streamed to the speech
 * service, whose updates become the transcript. `start` opens both at once, `pushAudio` takes the
 * sound in, and `stop`, `cancel` or a failure ends the take. After a wait, `start` and `finish`
 * compare the generation, since another call may have ended the take meanwhile. The sound of a
 * finished or failed take stays until it is released, reset or replaced by the next start.
 */
import { type RuntimeClock, sleep } from '../../../shared/clock'
import { int16ToFloat32, mergeInt16Chunks } from '../../../shared/speech/samples'
import { sanitizeTranscriptText } from '../../../shared/speech/transcript-text'
import {
  type DictationSession,
  isLive,
  type MicrophonePort,
  type PublishChange,
  type SessionState,
  type SessionStatus,
} from '../session'
import type { MacosSpeechService } from './streaming'

/** For the last sound, which is still on its way from the microphone. */
const STOP_DRAIN_MS = 100

export interface AppleSpeechSessionDeps {
  mic: MicrophonePort
  onChange: PublishChange
  speech: Pick<MacosSpeechService, 'startStream' | 'streamAudio' | 'stopStream' | 'cancelStream'>
  clock: RuntimeClock
}

/** Basic: the sound stays on this device. A failure leaves the status "idle" with an error beside it. */
export class AppleSpeechSession implements DictationSession {
  private status: SessionStatus = 'idle'
  private error: string | null = null
  private rescue: SessionState['rescue'] = null
  private transcriptFinal = ''
  private transcriptInterim = ''
  private captured: Int16Array[] = []
  /**
   * Set from the start on, whereas `active` waits for the stream: between the two, sound is only
   * kept.
   */
  private capturing = false
  /**
   * Lets the microphone be closed once per opening, however many calls try to end the take.
   */
  private micOpen = false
  /** The speech program takes sound: a stop has something to finish. */
  private active = false
  private stopIncomplete = false
  private stopping: Promise<string> | null = null
  /** Moves on with each start, stop and cancel: whatever began earlier has no say any more. */
  private generation = 0

  constructor(private readonly deps: AppleSpeechSessionDeps) {}

  getState(): SessionState {
    const { status, error, rescue, transcriptFinal, transcriptInterim } = this
    return {
      status,
      error,
      quotaError: null,
      transcriptFinal,
      transcriptInterim,
      transcriptCombined: [transcriptFinal.trim(), transcriptInterim.trim()].filter(Boolean).join(' '),
      lastVoiceAt: 0,
      rescue,
    }
  }

  isCapturing = (): boolean => this.capturing
  lastStopIncomplete = (): boolean => this.stopIncomplete
  getCapturedAudio = (from?: number) => mergeInt16Chunks(this.captured, from)
  prepare = (): void => {}

  releaseCapturedAudio(): void {
    if (!isLive(this.status)) this.captured = []
  }

  reset(): void {
    if (isLive(this.status)) return
    this.clearTranscript()
    this.error = null
    this.rescue = null
    this.captured = []
    this.deps.onChange(true)
  }

  failCapture(message: string): void {
    if (this.capturing) this.fail(message)
  }

  pushAudio(samples: Int16Array): void {
    if (!this.capturing) return
    this.captured.push(samples)
    if (this.active) this.stream(samples)
  }

  async start(): Promise<void> {
    if (this.status !== 'idle') return
    const { onChange, speech } = this.deps
    const own = ++this.generation
    const isOver = () => own !== this.generation
    this.reset()
    this.stopIncomplete = false
    this.capturing = true
    this.setStatus('starting')
    // The user speaks already, however long the program takes to come up.
    const mic = this.openMic()
    // A rejection can come before `await mic` is reached; without this handler it would count as
    // unhandled. The await still throws it.
    mic.catch(() => {})
    try {
      await speech.startStream(
        ({ final, interim }) => {
          if (isOver()) return
          this.transcriptFinal = sanitizeTranscriptText(final)
          this.transcriptInterim = sanitizeTranscriptText(interim)
          onChange(false)
        },
        (message) => {
          if (!isOver()) this.fail(message || 'Apple Speech transcription failed.')
        },
      )
      if (isOver()) return
      // This and the next line run without a pause, so the backlog goes out before any newly
      // pushed sound and nothing is sent twice.
      this.active = true
      this.captured.forEach(this.stream)
      await mic
      if (!isOver()) this.setStatus('recording')
    } catch (error) {
      if (isOver()) return
      this.error = (error instanceof Error && error.message) || 'Failed to start Apple Speech recording.'
      this.markForRescue()
      await this.cleanup()
      this.setStatus('idle')
    }
  }

  stop(): Promise<string> {
    // While `finish` waits for the last words, `active` is already false; a second stop then gets
    // the same promise instead of cancelling the stream.
    if (!this.active) return this.stopping ?? this.endEarly()
    this.stopping ??= this.finish().finally(() => {
      this.stopping = null
    })
    return this.stopping
  }

  /** The stream is not there yet, or the take is over. One that died gives what was heard. */
  private async endEarly(): Promise<string> {
    // Still capturing without a stream means the start has not come through: its sound is dropped,
    // and the waiting start finds nothing to rescue. A take that failed is no longer capturing and
    // keeps its sound.
    if (this.capturing) this.captured = []
    const text = this.heard()
    const cleaned = this.cleanup()
    // Idle at once, before the cleanup is awaited, so that a new start right after this call is
    // accepted.
    this.setStatus('idle')
    await cleaned
    return text
  }

  private async finish(): Promise<string> {
    const { clock, speech } = this.deps
    this.setStatus('stopping')
    const before = this.generation
    await sleep(clock, STOP_DRAIN_MS)
    // The take may have failed, or been cancelled, while its last sound came in.
    if (before !== this.generation) return this.heard()

    // Moves on before the last words are asked for, so updates from the stream no longer touch the
    // transcript; the result of `stopStream` decides it.
    const own = ++this.generation
    this.endCapture()
    const { text, error } = await speech.stopStream()
    if (own !== this.generation) return this.transcriptFinal
    // An empty answer doesn't wipe the confirmed words.
    this.transcriptFinal = sanitizeTranscriptText(text) || this.transcriptFinal
    this.transcriptInterim = ''
    if (error !== null) {
      this.error = error
      this.stopIncomplete = true
    }
    this.setStatus('idle')
    return this.transcriptFinal
  }

  async cancel(): Promise<void> {
    // Comes first: the cleanup rejects a start that still waits, and that start must find itself
    // out of date and not report an error.
    this.generation++
    const cleaned = this.cleanup()
    this.clearTranscript()
    this.setStatus('idle')
    await cleaned
  }

  /** Ends a take that can't go on. Its sound stays, for whoever sees the rescue marker. */
  private fail(message: string): void {
    this.error = message
    this.stopIncomplete = true
    // Before the cancel, which clears the transcript the snapshot is made of.
    this.markForRescue()
    void this.cancel()
  }

  private markForRescue(): void {
    if (this.captured.length === 0) return
    this.rescue = { reason: 'frontend_error', transcriptSnapshot: this.getState().transcriptCombined }
  }

  private heard = (): string => this.rescue?.transcriptSnapshot || this.transcriptFinal

  private clearTranscript(): void {
    this.transcriptFinal = ''
    this.transcriptInterim = ''
  }

  private setStatus(status: SessionStatus): void {
    this.status = status
    this.deps.onChange(true)
  }

  private openMic(): Promise<void> {
    this.micOpen = true
    return this.deps.mic.open()
  }

  private stream = (samples: Int16Array): void => {
    this.deps.speech.streamAudio(int16ToFloat32(samples)).catch(() => {})
  }

  private endCapture(): void {
    this.capturing = false
    this.active = false
    if (!this.micOpen) return
    this.micOpen = false
    this.deps.mic.close()
  }

  private async cleanup(): Promise<void> {
    this.endCapture()
    await this.deps.speech.cancelStream().catch(() => {})
  }
}
