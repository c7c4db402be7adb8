/*
 * Connects the windows' requests for on-device transcription to the service, and sends stream
 * updates and failures back as broadcasts. Audio comes in as base64 text and is decoded to floats
 * before the service sees it. Calls that transcribe or stream run through `reporting`, so their
 * failures are broadcast as well as returned to the caller, while the model requests mostly have
 * fixed answers.
 */
import { LOCAL_STT_CHANNELS as channels } from '../../ipc/channels'
import type { Notifications } from '../../ipc/notifications'
import type { Handle } from '../../ipc/registry'
import type { TranscriptionMode } from '../../ipc/schemas'
import type { LocalTranscriptionService } from './service'

interface LocalTranscriptionHandlerDeps {
  service: LocalTranscriptionService
  applyTranscriptionMode(mode: TranscriptionMode): Promise<void>
  /** The mode is no longer the one that the account asked for. */
  notifyRuntimeModeSetByWindow(how: { isReset: boolean }): void
  /** Reaches every open window. */
  broadcast<C extends keyof Notifications>(channel: C, ...values: Notifications[C]): void
}

export function registerLocalTranscriptionHandlers(
  handle: Handle,
  deps: LocalTranscriptionHandlerDeps,
): void {
  const { service, broadcast } = deps

  /** The window hears of a failure also where nobody waits for the call. */
  async function reporting<T>(fallback: string, work: () => Promise<T>): Promise<T> {
    // `work` is called inside the `try`, so an error thrown before it returns a promise, for
    // instance while decoding audio, is reported too.
    try {
      return await work()
    } catch (error) {
      broadcast('local-stt:error', error instanceof Error ? error.message : fallback)
      // Thrown again so that the caller's own request still fails; the broadcast does not replace
      // that.
      throw error
    }
  }

  // The notification comes after the mode is applied: when applying fails, the request rejects and
  // nobody is told of a change.
  handle(channels.SET_MODE, async ({ mode, isReset = false }) => {
    await deps.applyTranscriptionMode(mode)
    deps.notifyRuntimeModeSetByWindow({ isReset })
  })
  // Can be passed without its object because `getStatus` is an arrow property; `stopStream` is an
  // ordinary method and needs the wrapping function below.
  handle(channels.GET_STATUS, service.getStatus)
  handle(channels.TRANSCRIBE, ({ audioBase64 }) =>
    reporting('Transcription failed', () => service.transcribe(decodeFloat32Audio(audioBase64))),
  )
  // The request settles once the stream has started. Later updates and errors arrive through the
  // two callbacks, with errors on the same channel as a failed start.
  handle(channels.START_STREAM, () =>
    reporting('Failed to start streaming transcription', () =>
      service.startStream(
        (update) => broadcast('local-stt:stream-update', update),
        (message) => broadcast('local-stt:error', message),
      ),
    ),
  )
  handle(channels.STREAM_AUDIO, ({ audioBase64 }) =>
    reporting('Failed to stream audio', () => service.streamAudio(decodeFloat32Audio(audioBase64))),
  )
  // Also rejects when the service stopped but reports an error, since the text would then lack its
  // end.
  handle(channels.STOP_STREAM, () =>
    reporting('Failed to stop streaming transcription', () => service.stopStream()),
  )
  handle(channels.CANCEL_STREAM, () =>
    reporting('Failed to cancel streaming transcription', () => service.cancelStream()),
  )

  // The system brings its own model: there is nothing to choose, load or delete.
  handle(channels.SET_SELECTED_MODEL, ({ model }) => service.setSelectedModel(model))
  // Answers at once with the event that a window would otherwise get after loading.
  handle(channels.LOAD_MODEL, () => broadcast('local-stt:model-ready', { target: 'transcription' }))
  handle(channels.DELETE_MODEL_CACHE, () => {})
  handle(channels.ANY_MODEL_CACHED, () => ({ cached: false }))
}

/** Half a sample at the end is dropped. */
function decodeFloat32Audio(audioBase64: string): Float32Array {
  // Copied because a `Buffer` may be a view into a larger shared block at an offset that is no
  // multiple of four, which `Float32Array` refuses. The copy starts at 0 of its own memory.
  const bytes = Uint8Array.from(Buffer.from(audioBase64, 'base64'))
  // The explicit length matters: without it, a byte count not divisible by four throws. 11 bytes
  // give 2 samples and leave 3 unread.
  return new Float32Array(bytes.buffer, 0, bytes.length >> 2)
}
