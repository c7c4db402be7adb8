import { beforeEach, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../shared/clock'
import type { DictationStatePatch, TranscriptionMode } from '../ipc/schemas'
import { NativeAudioCaptureError } from './capture/native-capture'
import { DictationEngine } from './engine'
import type { DictationSession, MicrophonePort, PublishChange, SessionState } from './session'

const idle: SessionState = {
  status: 'idle',
  error: null,
  quotaError: null,
  transcriptFinal: '',
  transcriptInterim: '',
  transcriptCombined: '',
  lastVoiceAt: 0,
  rescue: null,
}

function playSession(text: string) {
  let state = idle
  const session: DictationSession & { set(change: Partial<SessionState>): void } = {
    set(change) {
      state = { ...state, ...change }
    },
    getState: () => state,
    isCapturing: () => state.status === 'recording',
    lastStopIncomplete: () => true,
    getCapturedAudio: () => Int16Array.of(1),
    releaseCapturedAudio: vi.fn(),
    reset: vi.fn(),
    prepare: vi.fn(),
    failCapture: vi.fn(),
    pushAudio: vi.fn(),
    start: vi.fn(async () => session.set({ status: 'recording' })),
    stop: vi.fn(async () => {
      session.set({ status: 'idle' })
      return text
    }),
    cancel: vi.fn(async () => {}),
  }
  return session
}

let mode: TranscriptionMode
let mic: MicrophonePort
let publish: PublishChange
let hear: (chunk: Uint8Array) => void
let interrupt: (error: NativeAudioCaptureError) => void
let captureStart: ReturnType<typeof vi.fn<() => Promise<void>>>
let cloud: ReturnType<typeof playSession>
let apple: ReturnType<typeof playSession>
let engine: DictationEngine
let patches: DictationStatePatch[]

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 })
  mode = 'soniox'
  cloud = playSession('from the cloud')
  apple = playSession('from the device')
  captureStart = vi.fn(async () => {})
  engine = new DictationEngine({
    capture: {
      start: captureStart,
      stop: async () => {},
      onChunk(listener) {
        hear = listener
        return () => {}
      },
      onInterrupted(listener) {
        interrupt = listener
        return () => {}
      },
    },
    getMode: () => mode,
    createSessions(port, onChange) {
      mic = port
      publish = onChange
      return { cloud, apple }
    },
    clock: createRuntimeClock(),
  })
  patches = []
  engine.subscribe((patch) => patches.push(patch))
  return () => vi.useRealTimers()
})

it('finishes a take with the session that began it, whatever the mode is by then', async () => {
  await engine.start({ deviceLabel: ' Headset ', language: 'de' })
  await mic.open()
  expect(captureStart).toHaveBeenCalledWith({ deviceLabel: 'Headset' })
  mode = 'macos-speech'
  await engine.start()
  expect(apple.start).not.toHaveBeenCalled()
  engine.prepare('user')
  expect(apple.prepare).toHaveBeenCalledWith('user')
  expect(await engine.stop()).toEqual({ text: 'from the cloud', incomplete: true, audio: Int16Array.of(1) })
  await engine.start()
  expect((await engine.stop()).text).toBe('from the device')
})

it('publishes only what changed: status at once, the rest at most every 33 ms', async () => {
  publish(true)
  expect(patches.splice(0)).toEqual([engine.getState()])
  await engine.start()
  publish(true)
  expect(patches.splice(0)).toEqual([{ status: 'recording' }])

  await vi.advanceTimersByTimeAsync(10)
  cloud.set({ transcriptFinal: 'hi' })
  publish(false)
  hear(new Uint8Array(new Int16Array(256).fill(9000).buffer))
  await vi.advanceTimersByTimeAsync(22)
  expect(patches).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(patches.splice(0)).toEqual([
    { transcriptFinal: 'hi', audioLevel: expect.any(Number), audioSamples: expect.any(Array) },
  ])

  cloud.set({ transcriptFinal: 'hi there' })
  publish(false)
  cloud.set({ status: 'idle' })
  publish(true)
  await vi.advanceTimersByTimeAsync(100)
  expect(patches.splice(0)).toEqual([
    { status: 'idle', transcriptFinal: 'hi there', audioLevel: 0, audioSamples: [] },
  ])

  hear(new Uint8Array(64))
  publish(true)
  expect(patches).toEqual([])
  expect(cloud.pushAudio).toHaveBeenCalledTimes(1)
})

it.each([
  [new NativeAudioCaptureError('permission-denied', 'x'), 'Microphone permission was denied.'],
  [new NativeAudioCaptureError('no-input-device', 'x'), 'No microphone device was found.'],
  [
    new NativeAudioCaptureError('widget-unavailable', 'The native widget is not running'),
    'The native widget is not running',
  ],
  ['?', 'Failed to start recording.'],
])('says why the microphone stays closed', async (error, text) => {
  captureStart.mockRejectedValue(error)
  await expect(mic.open()).rejects.toThrow(new Error(text))
})

it('says why the microphone went silent', () => {
  interrupt(new NativeAudioCaptureError('no-input-device', 'x'))
  interrupt(new NativeAudioCaptureError('engine-failed', 'x'))
  expect(vi.mocked(cloud.failCapture).mock.calls).toEqual([
    ['No microphone device was found.'],
    ['The microphone stopped during recording (engine-failed).'],
  ])
})
