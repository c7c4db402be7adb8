/*
 * Plays the widget's side of the capture protocol by hand: `sent` records what the capture asks
 * for, and `tell` and `onPcm` feed back answers and sound. The tests follow a request from its
 * start through confirmation, failure or loss.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../../shared/clock'
import { WIDGET_BRIDGE_CHANNELS as channels, type WidgetBridgeMessage } from '../../desktop/widget/channels'
import { createNativeCapture, type NativeCapture } from './native-capture'

let sent: WidgetBridgeMessage[]
let running: boolean
let capture: NativeCapture

beforeEach(() => {
  // The clock's time and a counter that begins anew with each capture make up the request ids,
  // hence 'audio-5-1' and 'audio-5-2'.
  vi.useFakeTimers({ now: 5 })
  sent = []
  running = true
  const widget = { isRunning: () => running, send: (message: WidgetBridgeMessage) => sent.push(message) }
  capture = createNativeCapture({ widget, clock: createRuntimeClock() })
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => vi.useRealTimers()
})

const tell = (channel: string, payload?: unknown) => capture.onMessage({ channel, payload })

it('starts once for two requests, and only the last one counts', async () => {
  const first = capture.start({ deviceLabel: ' ' })
  const second = capture.start({ deviceLabel: ' Headset ' })
  expect(sent.map(({ payload }) => payload)).toEqual([
    { requestId: 'audio-5-1' },
    { requestId: 'audio-5-2', deviceLabel: 'Headset' },
  ])
  const outcome = vi.fn()
  void first.then(outcome)
  tell(channels.AUDIO_CAPTURE_STARTED, { requestId: 'audio-5-1' })
  // Lets promise callbacks run, so a start wrongly settled by the outdated id would show.
  await vi.advanceTimersByTimeAsync(0)
  expect(outcome).not.toHaveBeenCalled()
  tell(channels.AUDIO_CAPTURE_STARTED, { requestId: 'audio-5-2' })
  await Promise.all([first, second])
  // Past the 6 s limit: a timeout left running would have sent a stop as a third message.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent).toHaveLength(2)
})

// An unknown code becomes 'engine-failed' and an empty message the default text. Each way of
// failing also tells the widget to stop, even after its exit.
it.each([
  [
    'permission-denied',
    'No access',
    () => tell(channels.AUDIO_CAPTURE_ERROR, { code: 'permission-denied', message: 'No access' }),
  ],
  [
    'engine-failed',
    'Native audio capture failed',
    () => tell(channels.AUDIO_CAPTURE_ERROR, { code: 'odd', message: '' }),
  ],
  ['engine-failed', 'Native audio capture stopped unexpectedly', () => tell(channels.AUDIO_CAPTURE_STOPPED)],
  ['engine-failed', 'Capture was stopped before it started', () => capture.stop()],
  ['timeout', 'The native widget did not start capturing in time', () => vi.advanceTimersByTime(6000)],
  ['widget-unavailable', 'The native widget exited', () => capture.onWidgetExit()],
])('fails a start with %s: %s', async (code, message, act) => {
  const start = capture.start()
  act()
  await expect(start).rejects.toMatchObject({ code, message })
  expect(sent.at(-1)).toEqual({ channel: channels.AUDIO_CAPTURE_STOP })
})

it('reports a running capture that is lost, once', async () => {
  const interrupted = vi.fn()
  capture.onInterrupted(interrupted)
  tell(channels.AUDIO_CAPTURE_STOPPED)
  expect(interrupted).not.toHaveBeenCalled()

  const start = capture.start()
  tell(channels.AUDIO_CAPTURE_STARTED, { requestId: 'audio-5-1' })
  await start
  // An error with another request's id is ignored; one without an id counts for the active
  // request. That one ends the request, so the stop after it reports nothing.
  tell(channels.AUDIO_CAPTURE_ERROR, { requestId: 'an older one', code: 'no-input-device' })
  expect(interrupted).not.toHaveBeenCalled()
  tell(channels.AUDIO_CAPTURE_ERROR, { code: 'no-input-device' })
  tell(channels.AUDIO_CAPTURE_STOPPED)
  expect(interrupted.mock.calls).toEqual([[expect.objectContaining({ code: 'no-input-device' })]])

  running = false
  await expect(capture.start()).rejects.toMatchObject({ code: 'widget-unavailable' })
})

// The aligner runs even without a request: 9, 9 is dropped but the odd 1 is carried and completes
// the sample 1, 2. The last 5 waits for its second byte, so no empty chunk is delivered.
it('delivers whole samples, from the request on', () => {
  const chunks: number[][] = []
  capture.onChunk((chunk) => chunks.push([...chunk]))
  capture.onPcm(Uint8Array.of(9, 9, 1))
  void capture.start()
  capture.onPcm(Uint8Array.of(2, 3, 4))
  capture.onPcm(Uint8Array.of(5))
  expect(chunks).toEqual([[1, 2, 3, 4]])
})
