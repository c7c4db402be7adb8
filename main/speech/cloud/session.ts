/*
 * Runs one dictation at a time: it gathers microphone sound, holds it until the websocket is open,
 * streams it and hands back the text at a stop. Everything that belongs to a dictation lives in a
 * take, and `start()` puts a new one in place. Asynchronous steps keep hold of their own take and
 * check `over`, or compare it with `this.take`, before they act, so late work leaves a newer
 * dictation alone. A stop or cancel drains and finalizes only once key and microphone are there;
 * before that, the take simply ends early.
 */
import type { WebSocket } from 'ws'
import { type RuntimeClock, raceTimeout, sleep } from '../../../shared/clock'
import { QuotaExceededError } from '../../../shared/speech/quota-error'
import { mergeInt16Chunks } from '../../../shared/speech/samples'
import type { TemporaryKey } from '../../../shared/speech/temporary-key'
import { sanitizeTranscriptText } from '../../../shared/speech/transcript-text'
import {
  type DictationSession,
  isLive,
  type MicrophonePort,
  type PublishChange,
  type SessionStartOptions,
  type SessionState,
  type SessionStatus,
} from '../session'
import { measureVoiceActivity } from '../voice-activity'
import { type FinalizeExit, openConnection } from './connection'
import { joinFinalAndInterim, SONIOX_DEFAULT_MODEL, type SonioxStartOptions } from './protocol'
import { describeStop, type SessionLog } from './stop-summary'
import { createTake, type Take } from './take'

export const SONIOX_TOKEN_TIMEOUT_MS = 8000
export const SONIOX_MIC_OPEN_TIMEOUT_MS = 6000
/** Older sound is not sent any more once the connection is there: the user waits for what was said last. */
export const SONIOX_PRE_ROLL_MS = 3000
export const SONIOX_VOICE_ACTIVITY_LEVEL = 0.08
/** For the last sound, which is still on its way from the microphone. */
export const SONIOX_STOP_PCM_DRAIN_MS = 100
/** After so much silence there is no last sound to wait for. */
export const SONIOX_FINALIZE_TRAILING_SILENCE_MS = 200
/**
 * Bounds the wait at a stop, because `take.connected` may stay pending for good.
 */
export const SONIOX_STOP_OPEN_WAIT_MS = 200
const CANCEL_PAUSE_MS = 20
const CANCEL_END_OF_AUDIO_MS = 40
/**
 * Sixteen samples per millisecond is 16 kHz, so a chunk of 1600 samples lasts 100 ms.
 */
const SAMPLES_PER_MS = 16

export interface SonioxSessionDeps {
  mic: MicrophonePort
  onChange: PublishChange
  /** Prepares the way to the service without opening a websocket. */
  warm(): void
  /** Any key but the refused one. */
  fetchToken(userUid: string | null, refusedKey?: string): Promise<TemporaryKey>
  /** A websocket to the service that is about to open. */
  createSocket(): WebSocket
  /** Diagnostics; never what was said. */
  log: SessionLog
  clock: RuntimeClock
}

type RescueReason = NonNullable<SessionState['rescue']>['reason']

/** Pro: the sound goes to the speech service while the user speaks. */
export class SonioxSession implements DictationSession {
  private status: SessionStatus = 'idle'
  private take = createTake()

  constructor(private readonly deps: SonioxSessionDeps) {}

  getState(): SessionState {
    const { transcript, error, quotaError, lastVoiceAt, rescue } = this.take
    return {
      status: this.status,
      error,
      quotaError,
      transcriptFinal: transcript.final,
      transcriptInterim: transcript.interim,
      transcriptCombined: joinFinalAndInterim(transcript),
      lastVoiceAt,
      rescue,
    }
  }

  isCapturing = (): boolean => this.take.capturing
  lastStopIncomplete = (): boolean => this.take.incomplete
  getCapturedAudio = (from?: number) => mergeInt16Chunks(this.take.captured, from)

  /**
   * Does nothing while the session is live, since a reconnect replays `captured` and a stop counts
   * its samples.
   */
  releaseCapturedAudio(): void {
    if (!isLive(this.status)) this.take.captured = []
  }

  reset(): void {
    if (isLive(this.status)) return
    this.take = createTake()
    this.deps.onChange(true)
  }

  /**
   * A failure is swallowed here because `start()` asks for a key again and reports its own error.
   */
  prepare(userUid: string | null): void {
    this.deps.warm()
    this.deps.fetchToken(userUid).catch(() => {})
  }

  /**
   * Once capturing has ended, a late microphone error changes nothing.
   */
  failCapture(message: string): void {
    if (this.take.capturing) this.fail(this.take, message, 'frontend_error')
  }

  pushAudio(samples: Int16Array): void {
    const { take } = this
    if (!take.capturing || samples.length === 0) return
    const now = this.deps.clock.now()
    const { level, msSinceVoice } = measureVoiceActivity(samples, SONIOX_VOICE_ACTIVITY_LEVEL)
    take.lastChunkLevel = level
    // The first sound was kept since the key went down, and comes all at once.
    const gatheredMs = Math.min(samples.length / SAMPLES_PER_MS, now - take.lastChunkAt)
    take.longestChunkMs = Math.max(take.longestChunkMs, gatheredMs)
    take.lastChunkAt = now
    if (msSinceVoice !== null) {
      // Dated back to the voice itself: a chunk handled at 5000 whose voice ended 30 ms before
      // gives 4970.
      take.lastVoiceAt = now - msSinceVoice
      this.deps.onChange(false)
    }
    // Kept whether or not it can be sent, so a reconnect or a rescue has the whole recording.
    take.captured.push(samples)
    if (take.isConnected) {
      take.connection?.sendAudio(samples)
      return
    }
    take.preRoll.push({ at: now, samples })
    // The entry just pushed has age 0, so the queue never runs empty here. Sound queued at 1000
    // still stays at 4000 and is dropped at 4001.
    while (now - take.preRoll[0]!.at > SONIOX_PRE_ROLL_MS) {
      take.preRoll.shift()
      take.skippedAudio = true
    }
  }

  async start({ model, language, userUid = null }: SessionStartOptions): Promise<void> {
    if (isLive(this.status)) return
    const { deps } = this
    const take = createTake()
    take.lastChunkAt = deps.clock.now()
    this.take = take
    deps.warm()
    // Sound that comes before the microphone is confirmed counts already.
    take.capturing = true
    this.setStatus('starting')
    try {
      const fetchKey = (refusedKey?: string) =>
        this.within(
          SONIOX_TOKEN_TIMEOUT_MS,
          'Getting a transcription key',
          deps.fetchToken(userUid, refusedKey),
        )
      const key = fetchKey()
      // Key and microphone are requested side by side, so their waits overlap instead of adding
      // up.
      const mic = this.within(SONIOX_MIC_OPEN_TIMEOUT_MS, 'Opening the microphone', this.openMic(take))
      const speech = { model: model?.trim() || SONIOX_DEFAULT_MODEL, language: language?.trim() || 'multi' }
      const connected = key.then(({ apiKey }) =>
        this.connect(take, { apiKey, ...speech }, () => fetchKey(apiKey)),
      )
      // If the microphone fails or the take ends first, nobody awaits `connected`; without this
      // handler its failure would be an unhandled rejection.
      connected.catch(() => {})
      // `startEnded` lets this method return when a stop, cancel or failure comes before key and
      // microphone are both there.
      await Promise.race([Promise.all([key, mic]), take.startEnded])
      if (take.over) return
      // From here `stop()` goes through `finish`, even if the websocket is still opening.
      take.active = true
      await connected
      if (!take.over) this.setStatus('recording')
    } catch (error) {
      if (!take.over) this.failStart(take, error)
    }
  }

  private async connect(
    take: Take,
    start: SonioxStartOptions,
    fetchOtherKey?: () => Promise<TemporaryKey>,
  ): Promise<void> {
    // The take may have ended while the key was being fetched; then no socket is created.
    if (take.over) return
    if (!start.apiKey.trim()) throw new Error('Transcription API key is empty.')
    const { clock, createSocket, log, onChange } = this.deps
    const connection = openConnection({
      socket: createSocket(),
      start,
      clock,
      onTranscript(transcript) {
        take.transcript = transcript
        onChange(false)
      },
      onServerError: (message, code) => {
        log('server error frame', { code })
        this.fail(take, message, 'frontend_error')
      },
      // `reconnect` passes no `fetchOtherKey`, so a second refusal fails the take instead of
      // looping.
      onKeyRefused: (message) => {
        if (take.over || !fetchOtherKey) this.fail(take, message, 'frontend_error')
        else this.reconnect(take, start, fetchOtherKey())
      },
      onLost: (code) => {
        log('WebSocket close', { code })
        // A stop gives what was heard until now.
        if (take.over) return
        const message =
          'The connection was interrupted during recording. The captured audio was saved locally.'
        this.fail(take, message, 'unexpected_socket_close')
      },
    })
    // Stored before it has opened, so `tearDown` can close a connection that is still on its way.
    take.connection = connection
    // The held sound goes out before `isConnected` is set. Nothing is awaited in between, so a new
    // chunk can't overtake older sound.
    const connected = connection.opened.then(() => {
      for (const { samples } of take.preRoll) connection.sendAudio(samples)
      take.preRoll = []
      take.isConnected = true
    })
    // A stop waits for it too, and does not care why it fails.
    take.connected = connected.catch(() => {})
    await connected
  }

  /** A key may lose its force before its time. The take goes on with another, and its sound is sent again. */
  private reconnect(take: Take, start: SonioxStartOptions, key: Promise<TemporaryKey>): void {
    // All replayed sound gets the present time; with its real age, `pushAudio` would drop whatever
    // is older than the pre-roll limit.
    const at = this.deps.clock.now()
    take.connection?.close()
    // Sends new chunks back to the queue, behind the replayed ones, until the next connection
    // opens.
    take.isConnected = false
    take.preRoll = take.captured.map((samples) => ({ at, samples }))
    take.connected = key
      .then(({ apiKey }) => this.connect(take, { ...start, apiKey }))
      .catch((error) => {
        // The end of a take closes this connection too.
        if (!take.over) this.fail(take, error.message, 'frontend_error')
      })
  }

  /**
   * `finish` clears `active` before its first await, so a second call during a stop gets the same
   * promise instead of finalizing twice.
   */
  stop(): Promise<string> {
    const { take } = this
    if (take.active)
      take.stopping = this.finish(take).finally(() => {
        take.stopping = null
      })
    return take.stopping ?? this.endEarly(take)
  }

  async cancel(): Promise<void> {
    const { take } = this
    if (take.active) return this.abort(take, { retainAudio: false })
    await this.endEarly(take)
    take.transcript = { final: '', interim: '' }
  }

  /** The service has nothing to finalize: too early, or the take is over. One that died gives what was heard. */
  private async endEarly(take: Take): Promise<string> {
    take.incomplete = take.rescue !== null
    take.over = true
    // Releases a `start()` that still waits for key or microphone.
    take.endStart()
    // Capturing is still on only if no failure ended the take. `fail` turns it off first, so sound
    // kept for a rescue survives this line.
    if (take.capturing) take.captured = []
    this.tearDown(take)
    this.setStatus('idle')
    // The snapshot comes first because it includes interim words; an empty one falls back to the
    // final text.
    return sanitizeTranscriptText(take.rescue?.transcriptSnapshot || take.transcript.final)
  }

  private async finish(take: Take): Promise<string> {
    const { clock, log, warm } = this.deps
    const startedAt = clock.now()
    const { lastVoiceAt } = take
    // Set first, so that a connection lost from now on doesn't fail the take. `capturing` stays
    // on, as `pushAudio` must still accept sound during the drain.
    take.over = true
    take.active = false
    this.setStatus('stopping')

    const enoughSilence = SONIOX_FINALIZE_TRAILING_SILENCE_MS + take.longestChunkMs
    // With a longest chunk of 100 ms, 300 ms of silence is enough: voice 350 ms ago skips the
    // drain, voice 250 ms ago waits 100 ms. If no voice was ever noticed, it waits too.
    const drainMs = lastVoiceAt && startedAt - lastVoiceAt >= enoughSilence ? 0 : SONIOX_STOP_PCM_DRAIN_MS
    if (drainMs) await sleep(clock, drainMs)
    take.capturing = false
    this.closeMic(take)

    const openWaitAt = clock.now()
    await raceTimeout(clock, take.connected, SONIOX_STOP_OPEN_WAIT_MS, undefined)
    const openWaitMs = clock.now() - openWaitAt
    const textBefore = joinFinalAndInterim(take.transcript)
    const finalizeAt = clock.now()
    let exit: FinalizeExit | null = null
    if (take.isConnected && take.connection?.isOpen()) {
      exit = await take.connection.finalize()
      take.connection.endAudio()
    }
    // Without a finalize, the end counts as confirmed only if nothing was captured. Skipped sound
    // makes the stop incomplete even after `fin`.
    const isConfirmed = exit === 'fin' || (exit === null && take.captured.length === 0)
    take.incomplete = !isConfirmed || take.skippedAudio

    log(
      ...describeStop({
        startedAt,
        finalizeAt,
        now: clock.now(),
        lastVoiceAt,
        lastChunkLevel: take.lastChunkLevel,
        drainMs,
        openWaitMs,
        exit,
        connection: take.connection,
        textBefore,
        textAfter: joinFinalAndInterim(take.transcript),
        capturedSamples: take.captured.reduce((sum, chunk) => sum + chunk.length, 0),
      }),
    )
    this.tearDown(take)
    warm()
    const text = sanitizeTranscriptText(joinFinalAndInterim(take.transcript))
    // Interim words are folded into the final text, so the state shows the same text that the stop
    // returns.
    take.transcript = { final: text, interim: '' }
    // A newer take may have begun during the waits, and its status must not be overwritten.
    if (this.take === take) this.setStatus('idle')
    return text
  }

  /** Drops a take that the service is hearing. */
  private async abort(take: Take, { retainAudio }: { retainAudio: boolean }): Promise<void> {
    const { clock, warm } = this.deps
    take.over = true
    take.active = false
    // Turned off before the pauses, so sound that arrives during them is ignored.
    take.capturing = false
    this.setStatus('stopping')
    this.closeMic(take)
    await sleep(clock, CANCEL_PAUSE_MS)
    if (take.connection?.isOpen()) {
      take.connection.endAudio()
      await sleep(clock, CANCEL_END_OF_AUDIO_MS)
    }
    this.tearDown(take)
    warm()
    take.transcript = { final: '', interim: '' }
    if (!retainAudio) take.captured = []
    if (this.take === take) this.setStatus('idle')
  }

  private failStart(take: Take, error: unknown): void {
    this.deps.log('start() failed', {})
    take.over = true
    const message = error instanceof Error ? error.message : ''
    if (error instanceof QuotaExceededError) {
      take.quotaError = error.quota
      take.error = message || 'Usage limit exceeded'
    } else take.error = message || 'Failed to start recording.'
    // Must come before `tearDown` and after `over` is set; it leaves no marker if no sound was
    // captured.
    this.markForRescue(take, 'frontend_error')
    take.active = false
    take.capturing = false
    this.tearDown(take)
    this.setStatus('error')
  }

  /** Ends a take that can't go on. What was captured stays, for whoever sees the rescue marker. */
  private fail(take: Take, message: string, reason: RescueReason): void {
    // A late failure of a replaced take must not touch the present one.
    if (this.take !== take) return
    // Read before `over` is set below, as it tells a failure during a stop from one in a running
    // take.
    const isStopping = take.over
    take.error = message
    if (!isStopping) this.markForRescue(take, reason)
    take.over = true
    take.capturing = false
    this.closeMic(take)
    this.setStatus('error')
    // A stop that is under way still hands over text and sound itself.
    if (isStopping) return
    take.endStart()
    // Not awaited: the status goes from `error` through `stopping` to `idle`, while `take.error`
    // keeps the message.
    if (take.active) void this.abort(take, { retainAudio: true })
    else {
      this.tearDown(take)
      this.setStatus('idle')
    }
  }

  private markForRescue(take: Take, reason: RescueReason): void {
    if (take.captured.length === 0) return
    take.rescue = { reason, transcriptSnapshot: joinFinalAndInterim(take.transcript) }
  }

  private setStatus(status: SessionStatus): void {
    // `true` goes with a status change or reset; new text and voice activity publish `false`.
    this.status = status
    this.deps.onChange(true)
  }

  private openMic(take: Take): Promise<void> {
    // Set before the microphone has opened, so an end or a timeout in the meantime still closes
    // it.
    take.micOpen = true
    return this.deps.mic.open()
  }

  private closeMic(take: Take): void {
    // Several paths close the microphone and then call `tearDown`, which does so again; the flag
    // lets only the first through.
    if (!take.micOpen) return
    take.micOpen = false
    this.deps.mic.close()
  }

  /**
   * Leaves `captured` and the transcript alone; each caller decides what becomes of them.
   */
  private tearDown(take: Take): void {
    take.capturing = false
    this.closeMic(take)
    take.connection?.close()
    take.preRoll = []
    take.lastVoiceAt = 0
  }

  /** The work goes on after the limit: a late key still serves the next take. */
  private async within<T>(ms: number, step: string, work: Promise<T>): Promise<T> {
    // A fresh symbol can't equal any result of the work, not even `undefined`.
    const late = Symbol()
    const result = await raceTimeout(this.deps.clock, work, ms, late)
    if (result === late) throw new Error(`${step} timed out after ${ms}ms.`)
    return result as T
  }
}
