import { fileURLToPath } from 'node:url'
import { httpFetch } from '../../platform/http'
import type { BackendPort } from '../../shared/backend/request'
import { createRuntimeClock } from '../../shared/clock'
import { createNativePrograms } from '../desktop/native-programs'
import { WIDGET_BRIDGE_CHANNELS } from '../desktop/widget/channels'
import { createSpeech, SPEECH_PROGRAM, type Speech } from './speech'

const CHUNK_SAMPLES = 480

interface PlayedSpeechOptions {
  speechUrl: string
  folder: string
  apiFetch: BackendPort['apiFetch']
}

/** Speech as the core makes it, with a microphone that sound can be played into. */
export function createPlayedSpeech({ speechUrl, folder, apiFetch }: PlayedSpeechOptions) {
  const resolveNativeBinaryPath = createNativePrograms({
    isPackaged: false,
    packageResourcesPath: '',
    path: fileURLToPath(new URL('../..', import.meta.url)),
    arch: process.arch,
  })
  const speech: Speech = createSpeech({
    folder,
    speechUrl,
    backend: { baseUrl: 'http://backend', apiFetch },
    canRecognize: true,
    resolveSpeechProgram: () => resolveNativeBinaryPath(SPEECH_PROGRAM),
    widget: {
      isRunning: () => true,
      send({ channel, payload }) {
        if (channel !== WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_START) return
        const started = { channel: WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_STARTED, payload }
        setTimeout(() => speech.capture.onMessage(started))
      },
    },
    broadcast: () => {},
    notifyRuntimeModeChanged: () => {},
    notifyRuntimeModeSetByWindow: () => {},
    fetch: httpFetch,
    clock: createRuntimeClock(),
    log: () => {},
  })

  return {
    ...speech.takes,
    /** As fast as it was spoken, or in next to no time. */
    async play(samples: Int16Array, { inRealTime = true } = {}): Promise<void> {
      for (let at = 0; at < samples.length; at += CHUNK_SAMPLES) {
        speech.capture.onPcm(new Uint8Array(samples.slice(at, at + CHUNK_SAMPLES).buffer))
        await new Promise<void>((next) => (inRealTime ? setTimeout(next, 28) : setImmediate(next)))
      }
    },
  }
}
