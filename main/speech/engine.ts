import { createListeners } from '../../platform/listeners'
import { type RuntimeClock, steadyNow, type TimerHandle } from '../../shared/clock'
import { createPcmWaveformMeter, DEFAULT_WAVEFORM_UPDATE_RATE_MS } from '../../shared/speech/waveform'
import type {
  DictationStartOptions,
  DictationState,
  DictationStatePatch,
  DictationStopResult,
  TranscriptionMode,
} from '../ipc/schemas'
import { createMicrophone, type MicrophoneDeps } from './microphone'
import type { Recognizer, RecognizerEvents } from './recognizer'
import { createSpokenTake, isLive, isSpoken, type SpokenTake } from './take'

interface DictationEngineDeps {
  capture: MicrophoneDeps['capture']
  getMode(): TranscriptionMode
  /** Begins to turn a take's sound into text, on the way that the mode names. */
  recognize(mode: TranscriptionMode, options: DictationStartOptions, events: RecognizerEvents): Recognizer
  /** Warms up for a take that may be about to start. */
  prepare(mode: TranscriptionMode, userUid: string | null): void
  /** Diagnostics; never what was said. */
  log(message: string, details: Record<string, unknown>): void
  clock: RuntimeClock
}

/** Always the same list, so that a meter at rest counts as unchanged and is published once. */
const EMPTY_SAMPLES: number[] = []
const SILENCE = { audioLevel: 0, audioSamples: EMPTY_SAMPLES }
/** Nobody speaks, and nothing is left of the last take. */
export const IDLE_STATE: DictationState = {
  status: 'idle',
  error: null,
  quotaError: null,
  transcriptFinal: '',
  transcriptInterim: '',
  transcriptCombined: '',
  lastVoiceAt: 0,
  rescue: null,
  ...SILENCE,
}

export type DictationEngine = ReturnType<typeof createDictationEngine>

/**
 * Makes takes, each of which finishes by itself, and tells its listeners what changes on the newest one: that is the
 * take that somebody speaks.
 */
export function createDictationEngine({ capture, clock, getMode, log, ...deps }: DictationEngineDeps) {
  const changed = createListeners<[DictationStatePatch]>()
  const microphone = createMicrophone({ capture, clock })
  const meter = createPcmWaveformMeter()
  let current: SpokenTake | null = null
  let meterReading = SILENCE
  let sent: DictationStatePatch = {}
  let emitTimer: TimerHandle | undefined
  let lastEmitAt = 0

  function getState(): DictationState {
    return current ? { ...current.getState(), ...meterReading } : IDLE_STATE
  }

  function schedule(immediate: boolean): void {
    if (immediate) return emit()
    const wait = DEFAULT_WAVEFORM_UPDATE_RATE_MS - (steadyNow() - lastEmitAt)
    emitTimer ??= clock.setTimeout(emit, Math.max(0, wait))
  }

  function emit(): void {
    clock.clearTimeout(emitTimer)
    emitTimer = undefined
    lastEmitAt = steadyNow()
    if (!isSpoken(getState().status)) meterReading = SILENCE
    const state = getState()
    const changes = Object.entries(state).filter(
      ([name, value]) => sent[name as keyof DictationState] !== value,
    )
    if (changes.length === 0) return
    sent = state
    const patch: DictationStatePatch = Object.fromEntries(changes)
    changed.emit(patch)
  }

  function measure(samples: Int16Array): void {
    const frame = meter.push(samples, steadyNow())
    if (!frame) return
    meterReading = { audioLevel: frame.level, audioSamples: frame.samples }
    schedule(false)
  }

  /** Begins a take, which hears from now on. The one before it hears nothing more, but still finishes by itself. */
  function begin(options: DictationStartOptions = {}): SpokenTake {
    if (current && isSpoken(current.getState().status)) return current
    const mode = getMode()
    current?.giveWay()
    meter.reset()
    meterReading = SILENCE
    const take: SpokenTake = createSpokenTake({
      microphone,
      deviceLabel: options.deviceLabel?.trim() || null,
      recognize: (events) => deps.recognize(mode, options, events),
      onSound: measure,
      onChange(immediate) {
        if (take === current) schedule(immediate)
      },
      log,
      clock,
    })
    current = take
    void take.start()
    return take
  }

  return {
    getState,
    /** Patches arrive synchronously, also from inside `begin` and the operations of a take. */
    subscribe: changed.add,
    begin,

    /** The key is down: a take may be about to begin, with what is said from now on. */
    prepare(userUid: string | null): void {
      current?.giveWay({ keepListening: true })
      deps.prepare(getMode(), userUid)
    },

    // What the main window asks for, which knows of one take only.
    start: (options?: DictationStartOptions): Promise<void> => begin(options).start(),
    stop: async (): Promise<DictationStopResult> =>
      current?.stop() ?? { text: '', incomplete: false, audio: new Int16Array() },
    cancel: async (): Promise<void> => current?.cancel(),
    /** Forgets what the last take left; ignored during one. */
    reset(): void {
      if (isLive(getState().status)) return
      current = null
      emit()
    },
    getCapturedAudio: (from?: number) => current?.getSound(from) ?? new Int16Array(),
    releaseCapturedAudio: (): void => current?.forgetSound(),
  }
}
