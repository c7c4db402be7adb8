// The widget program holds the microphone. This asks it for sound, tells its answers apart by request, and hands
// on what comes down the pipe.

import { createListeners } from '../../../platform/listeners'
import type { RuntimeClock, TimerHandle } from '../../../shared/clock'
import { WIDGET_BRIDGE_CHANNELS, type WidgetBridgeMessage } from '../../desktop/widget/channels'
import type { MessageToWidget } from '../../desktop/widget/messages'

const START_TIMEOUT_MS = 6000
const WIDGET_CODES = ['permission-denied', 'no-input-device', 'engine-failed'] as const

type CaptureErrorCode = (typeof WIDGET_CODES)[number] | 'widget-unavailable' | 'timeout'

export class NativeAudioCaptureError extends Error {
  override name = 'NativeAudioCaptureError'
  constructor(
    readonly code: CaptureErrorCode,
    message: string,
  ) {
    super(message)
  }
}

export interface NativeCaptureDeps {
  widget: { isRunning(): boolean; send(message: MessageToWidget): void }
  clock: RuntimeClock
}

interface PendingStart {
  promise: Promise<void>
  resolve(): void
  reject(error: NativeAudioCaptureError): void
}

export type NativeCapture = ReturnType<typeof createNativeCapture>

export function createNativeCapture({ widget, clock }: NativeCaptureDeps) {
  const chunks = createListeners<[chunk: Uint8Array]>()
  const interruptions = createListeners<[error: NativeAudioCaptureError]>()
  const alignSamples = createPcmSampleAligner()
  let requestCounter = 0
  let activeRequest: string | null = null
  let pending: PendingStart | null = null
  let timeout: TimerHandle | undefined

  /** A start during another one takes its place, and both share the outcome. */
  function start({ deviceLabel }: { deviceLabel?: string | null } = {}): Promise<void> {
    if (!widget.isRunning())
      return Promise.reject(
        new NativeAudioCaptureError('widget-unavailable', 'The native widget is not running'),
      )
    clock.clearTimeout(timeout)
    const requestId = `audio-${clock.now()}-${++requestCounter}`
    activeRequest = requestId
    pending ??= createPendingStart()
    timeout = clock.setTimeout(
      () => fail('timeout', 'The native widget did not start capturing in time'),
      START_TIMEOUT_MS,
    )
    const device = deviceLabel?.trim()
    widget.send({
      channel: WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_START,
      payload: device ? { requestId, deviceLabel: device } : { requestId },
    })
    return pending.promise
  }

  /** Ends the request and frees the microphone; answers with the start that now has no outcome. */
  function release(): PendingStart | null {
    const unconfirmed = pending
    clock.clearTimeout(timeout)
    pending = null
    activeRequest = null
    widget.send({ channel: WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_STOP })
    return unconfirmed
  }

  async function stop(): Promise<void> {
    if (activeRequest === null) return
    release()?.reject(new NativeAudioCaptureError('engine-failed', 'Capture was stopped before it started'))
  }

  function fail(code: CaptureErrorCode, message: string): void {
    if (activeRequest === null) return
    const error = new NativeAudioCaptureError(code, message)
    const unconfirmed = release()
    if (unconfirmed) unconfirmed.reject(error)
    else interruptions.emit(error)
  }

  function onMessage({ channel, payload }: WidgetBridgeMessage): void {
    const { requestId, code, message } = Object(payload) as Record<string, unknown>
    if (channel === WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_STARTED) {
      if (requestId !== activeRequest || !pending) return
      clock.clearTimeout(timeout)
      pending.resolve()
      pending = null
    }
    if (channel === WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_ERROR) {
      if (typeof requestId === 'string' && requestId !== activeRequest) return
      const known = WIDGET_CODES.find((each) => each === code) ?? 'engine-failed'
      fail(known, typeof message === 'string' && message ? message : 'Native audio capture failed')
    }
    if (channel === WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_STOPPED)
      fail('engine-failed', 'Native audio capture stopped unexpectedly')
  }

  function onPcm(read: Uint8Array): void {
    const chunk = alignSamples.push(read)
    // The first sound comes before the start is confirmed, and counts.
    if (activeRequest !== null && chunk.length > 0) chunks.emit(chunk)
  }

  return {
    start,
    stop,
    /** Whole 16-bit samples, 16 kHz, one channel. */
    onChunk: chunks.add,
    /** A running capture that ended without having been asked to. */
    onInterrupted: interruptions.add,

    // What the owner of the widget program passes on.
    onMessage,
    onPcm,
    onWidgetExit(): void {
      alignSamples.reset()
      fail('widget-unavailable', 'The native widget exited')
    },
  }
}

function createPendingStart(): PendingStart {
  let resolve = (): void => {}
  let reject = (_error: NativeAudioCaptureError): void => {}
  const promise = new Promise<void>((onResolve, onReject) => {
    resolve = onResolve
    reject = onReject
  })
  return { promise, resolve, reject }
}

/** A read of the pipe may end in the middle of a sample: its first byte waits for the next read. */
function createPcmSampleAligner() {
  let carried: Uint8Array = new Uint8Array()
  return {
    push(read: Uint8Array): Uint8Array {
      const bytes = carried.length > 0 ? Buffer.concat([carried, read]) : read
      const whole = bytes.length - (bytes.length % 2)
      carried = bytes.slice(whole)
      return bytes.subarray(0, whole)
    },
    reset(): void {
      carried = new Uint8Array()
    },
  }
}
