import type { LocalTranscriptionModel, TranscriptionMode } from '../../main/ipc/schemas'
import type { Methods } from '../methods'

const CHUNK = 0x8000

/** Writes samples as base64: the bytes that they cover, not the whole buffer that they may share with others. */
export function encodeAudioBase64(samples: ArrayBufferView): string {
  const bytes = new Uint8Array(samples.buffer, samples.byteOffset, samples.byteLength)
  let binary = ''
  // The text is made in parts, because a call takes only so many arguments.
  for (let from = 0; from < bytes.length; from += CHUNK) {
    binary += String.fromCharCode(...bytes.subarray(from, from + CHUNK))
  }
  return btoa(binary)
}

export const localTranscriptionApi = ({ request, listener }: Methods) => {
  const setMode = request('local-stt:set-mode', 1)
  const setSelectedModel = request('local-stt:set-selected-model', 1)
  const loadModel = request('local-stt:load-model', 1)
  const deleteModelCache = request('local-stt:delete-model-cache', 1)
  const transcribe = request('local-stt:transcribe', 1)
  const streamAudio = request('local-stt:stream-audio', 1)

  return {
    setMode: (mode: TranscriptionMode, options?: { isReset: boolean }) => setMode({ mode, ...options }),
    setSelectedModel: (model: LocalTranscriptionModel) => setSelectedModel({ model }),
    loadModel: (model: LocalTranscriptionModel) => loadModel({ model }),
    deleteModelCache: (model: LocalTranscriptionModel) => deleteModelCache({ model }),
    /** Turns speech into text. The samples are 32-bit floats. */
    transcribe: (audio: Float32Array, language: string | null = null) =>
      transcribe({ audioBase64: encodeAudioBase64(audio), language }),
    startStream: request('local-stt:start-stream', 0),
    streamAudio: (audio: Float32Array) => streamAudio({ audioBase64: encodeAudioBase64(audio) }),
    stopStream: request('local-stt:stop-stream', 0),
    cancelStream: request('local-stt:cancel-stream', 0),
    getStatus: request('local-stt:get-status', 0),
    isAnyModelCached: request('local-stt:any-model-cached', 0),
    onDownloadProgress: listener('local-stt:download-progress'),
    onModelReady: listener('local-stt:model-ready'),
    onToken: listener('local-stt:token'),
    onStreamUpdate: listener('local-stt:stream-update'),
    onError: listener('local-stt:error'),
  }
}
