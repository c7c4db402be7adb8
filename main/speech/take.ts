import { type RuntimeClock, steadyNow } from '../../shared/clock'
import { QuotaExceededError } from '../../shared/speech/quota-error'
import { mergeInt16Chunks, SILENCE_PEAK_THRESHOLD } from '../../shared/speech/samples'
import { sanitizeTranscriptText } from '../../shared/speech/transcript-text'
import type { DictationState, DictationStopResult } from '../ipc/schemas'
import { hearLastWord, type LastWord } from './last-word'
import type { Listener, Microphone } from './microphone'
import type { HeardSoFar, Recognizer, RecognizerEvents } from './recognizer'
import { measureVoiceActivity } from './voice-activity'

export type TakeState = Omit<DictationState, 'audioLevel' | 'audioSamples'>
type Status = TakeState['status']

interface SpokenTakeDeps {
  microphone: Microphone
  deviceLabel: string | null
  recognize(events: RecognizerEvents): Recognizer
  onSound(samples: Int16Array): void
  /** Now, for what the user must see at once; otherwise together with the next frame of the meter. */
  onChange(immediate: boolean): void
  log(message: string, details: Record<string, unknown>): void
  clock: RuntimeClock
}

const NOTHING: HeardSoFar = { final: '', interim: '', combined: '' }

/** The key is down: what is said belongs to the take. */
export const isSpoken = (status: Status): boolean => status === 'starting' || status === 'recording'
/** The words of the take are still to come. */
export const isLive = (status: Status): boolean => isSpoken(status) || status === 'stopping'

export type SpokenTake = ReturnType<typeof createSpokenTake>

/**
 * One take, from the first sound to its words. It hears until it is released, whatever the service does meanwhile, and
 * no later take can touch it. Every failure is told by the state: no operation rejects.
 */
export function createSpokenTake(deps: SpokenTakeDeps) {
  const { microphone, clock, onChange, log } = deps
  let status: Status = 'starting'
  let transcript = NOTHING
  let error: string | null = null
  let quotaError: TakeState['quotaError'] = null
  let rescue: TakeState['rescue'] = null
  let sound: Int16Array[] = []
  let loudest = 0
  let lastVoiceAt = 0
  let lastSoundAt = steadyNow()
  let lastWord: LastWord | null = null
  let started: Promise<void> | null = null
  let released: Promise<void> | null = null
  let stopped: Promise<DictationStopResult> | null = null

  const listener: Listener = { hear, onFailure: (message) => fail(new Error(message)) }
  const recognizer = deps.recognize({
    onTranscript(next) {
      transcript = next
      onChange(false)
    },
    onRefused: fail,
  })

  function setStatus(next: Status): void {
    status = next
    onChange(true)
  }

  function hear(samples: Int16Array): void {
    const now = steadyNow()
    lastSoundAt = now
    const { level, msSinceVoice } = measureVoiceActivity(samples)
    loudest = Math.max(loudest, level)
    if (msSinceVoice !== null) lastVoiceAt = now - msSinceVoice
    keep(lastWord ? lastWord.take(samples) : samples)
    deps.onSound(samples)
  }

  function keep(samples: Int16Array): void {
    if (samples.length === 0) return
    sound.push(samples)
    recognizer.hear(samples)
  }

  /** Ends a take that can't go on. Its sound stays, for whoever sees the rescue marker. */
  function fail(problem: Error): void {
    if (!isLive(status)) return
    error = problem.message || 'Failed to start recording.'
    if (problem instanceof QuotaExceededError) quotaError = problem.quota
    // Once it is released, its end hands over text and sound itself.
    if (released) return lastWord?.end()
    if (sound.length > 0) rescue = { reason: 'frontend_error', transcriptSnapshot: transcript.combined }
    microphone.close(listener)
    recognizer.abandon()
    setStatus('error')
  }

  async function letLastWordEnd(): Promise<void> {
    const startedAt = steadyNow()
    lastWord = hearLastWord({ sound, loudest, lastSoundAt, clock })
    const rest = await lastWord.rest
    if (isLive(status)) keep(rest)
    microphone.close(listener)
    log('grace window', { waitedMs: steadyNow() - startedAt })
  }

  /** The key is up. Resolves once nothing more is heard: as soon as the word that still sounds has ended. */
  function release(): Promise<void> {
    if (!released && isLive(status)) {
      setStatus('stopping')
      released = letLastWordEnd()
    }
    return released ?? Promise.resolve()
  }

  async function finish(): Promise<DictationStopResult> {
    await release()
    const heard = isLive(status) && (await recognizer.finish({ isSilent: loudest < SILENCE_PEAK_THRESHOLD }))
    // One that died before gives what was heard until then.
    if (!heard || !isLive(status)) {
      return { text: rescue?.transcriptSnapshot ?? '', incomplete: rescue !== null, audio: getSound() }
    }
    const text = sanitizeTranscriptText(heard.text)
    transcript = { final: text, interim: '', combined: text }
    error ??= heard.error
    setStatus('idle')
    return { text, incomplete: heard.incomplete, audio: getSound() }
  }

  const getSound = (from?: number) => mergeInt16Chunks(sound, from)

  async function openMicrophone(): Promise<void> {
    onChange(true)
    try {
      await microphone.open(listener, deps.deviceLabel)
      if (status === 'starting') setStatus('recording')
    } catch (problem) {
      if (isSpoken(status)) fail(problem as Error)
    }
  }

  return {
    /** Resolves when the take is recording, or is not going to. */
    start(): Promise<void> {
      started ??= openMicrophone()
      return started
    },
    getState: (): TakeState => ({
      status,
      error,
      quotaError,
      transcriptFinal: transcript.final,
      transcriptInterim: transcript.interim,
      transcriptCombined: transcript.combined,
      lastVoiceAt,
      rescue,
    }),
    /** All that was said, from this sample on. */
    getSound,
    release,

    /** Ends the take and answers with its text. */
    stop(): Promise<DictationStopResult> {
      stopped ??= finish()
      return stopped
    },

    /** Ends the take and forgets it. */
    cancel(): void {
      microphone.close(listener)
      recognizer.abandon()
      sound = []
      transcript = NOTHING
      if (isLive(status)) setStatus('idle')
      lastWord?.end()
    },

    /** The next take begins, or may have: what is heard from now on belongs to it. */
    giveWay({ keepListening = false } = {}): void {
      if (!released) return
      if (keepListening) microphone.keepForNext(listener)
      lastWord?.end()
    },
    forgetSound(): void {
      if (!isLive(status)) sound = []
    },
  }
}
