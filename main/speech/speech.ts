import { spawn } from 'node:child_process'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import type { HttpFetch } from '../../platform/http'
import type { BackendPort } from '../../shared/backend/request'
import { type RuntimeClock, steadyNow } from '../../shared/clock'
import type { RuntimeLog } from '../../shared/log'
import { createTemporaryKeys } from '../../shared/speech/temporary-key'
import type { Notifications } from '../ipc/notifications'
import type { Handle } from '../ipc/registry'
import type { TranscriptionMode } from '../ipc/schemas'
import { createNativeCapture, type NativeCaptureDeps } from './capture/native-capture'
import { createConnectionWarmUp, speechEndpoints } from './cloud/endpoints'
import { createKeyPrewarm } from './cloud/key-prewarm'
import { recognizeInCloud } from './cloud/recognizer'
import { createOneShotSpeech } from './device/one-shot'
import { recognizeOnDevice } from './device/recognizer'
import { MacosSpeechService } from './device/streaming'
import { createDictationEngine } from './engine'
import { registerLocalTranscriptionHandlers } from './local/handlers'
import { LocalTranscriptionService } from './local/service'

export const SPEECH_PROGRAM = {
  packageDirectory: 'native/macos-widget',
  binaryName: 'WembrixSpeech.app/Contents/MacOS/WembrixSpeech',
}

interface SpeechDeps {
  /** The user-data folder. */
  folder: string
  /** Origin of the speech service. */
  speechUrl: string
  backend: BackendPort
  /** Whether this desktop recognises speech itself. */
  canRecognize: boolean
  resolveSpeechProgram(): string
  widget: NativeCaptureDeps['widget']
  /** Reaches every open window. */
  broadcast<C extends keyof Notifications>(channel: C, ...values: Notifications[C]): void
  /** The runtime, once it is there. */
  notifyRuntimeModeChanged(): void
  notifyRuntimeModeSetByWindow(how: { isReset: boolean }): void
  fetch: HttpFetch
  clock: RuntimeClock
  log: RuntimeLog
}

export type Speech = ReturnType<typeof createSpeech>

/** Everything between the microphone and the text, each part made once. */
export function createSpeech(deps: SpeechDeps) {
  const { backend, broadcast, clock } = deps
  // Earlier releases kept there how the user's voice sounds.
  void rm(join(deps.folder, 'speech-model'), { recursive: true, force: true }).catch(() => {})
  const program = {
    available: deps.canRecognize,
    spawn: () => spawn(process.execPath, [deps.resolveSpeechProgram()], { stdio: 'pipe' }),
  }
  const capture = createNativeCapture({ widget: deps.widget, clock })
  const oneShot = createOneShotSpeech(program)
  const localTranscription = new LocalTranscriptionService({
    available: deps.canRecognize,
    preferencesFile: join(deps.folder, 'local-transcription-prefs.json'),
    speech: new MacosSpeechService(program),
    transcribe: oneShot.transcribeAudioWithAppleSpeech,
  })

  const endpoints = speechEndpoints(deps.speechUrl)
  const fetchSonioxTemporaryToken = createTemporaryKeys(clock.now)
  const fetchToken = (userUid: string | null, refusedKey?: string) =>
    fetchSonioxTemporaryToken({
      apiFetch: backend.apiFetch,
      backendBaseUrl: backend.baseUrl ?? '',
      userUid,
      refusedKey,
    })

  const warm = createConnectionWarmUp(endpoints.warmUp, deps.fetch, steadyNow)
  const log = (message: string, details: Record<string, unknown>) =>
    deps.log('log', `[cloud-stt] ${message}`, details)
  const cloud = {
    warm,
    fetchToken,
    // Sound hardly shrinks, and packing it would only cost time.
    createSocket: () => new WebSocket(endpoints.websocket, { perMessageDeflate: false }),
    log,
    clock,
  }
  const engine = createDictationEngine({
    capture,
    getMode: localTranscription.getMode,
    recognize: (mode, options, events) =>
      mode === 'soniox'
        ? recognizeInCloud(cloud, options, events)
        : recognizeOnDevice(new MacosSpeechService(program), events),
    prepare(mode, userUid) {
      if (mode !== 'soniox') return
      warm()
      fetchToken(userUid).catch(() => {})
    },
    log,
    clock,
  })

  /** The one way to change the mode. */
  async function applyTranscriptionMode(mode: TranscriptionMode): Promise<void> {
    await localTranscription.setMode(mode)
    broadcast('local-stt:mode-changed', { mode })
    deps.notifyRuntimeModeChanged()
  }

  return {
    takes: {
      engine,
      getMode: localTranscription.getMode,
      applyTranscriptionMode,
      createPrewarm: (getUserUid: () => string | null) =>
        createKeyPrewarm({ fetchToken: () => fetchToken(getUserUid()), clock }),
    },
    registerLocalTranscriptionHandlers: (handle: Handle): void =>
      registerLocalTranscriptionHandlers(handle, {
        service: localTranscription,
        applyTranscriptionMode,
        notifyRuntimeModeSetByWindow: deps.notifyRuntimeModeSetByWindow,
        broadcast,
      }),
    checkSpeechAuthorization: oneShot.checkSpeechAuthorization,
    /** What the owner of the widget program passes on. */
    capture,
  }
}
