// The microphone: raw signed 16-bit samples, mono, 16000 a second, onto the pipe that the core reads. GStreamer
// writes them on a thread of its own, so neither a busy window nor a full pipe holds up the other.

import Gst from 'gi://Gst?version=1.0'
import type { Send } from '../bridge/lines'
import type { Native } from '../native'
import { findMicrophone } from './devices'

/** Short buffers: the waveform moves once a buffer, and the last one must arrive soon after the key is up. */
const BUFFER_US = 20_000

type ErrorCode = 'permission-denied' | 'no-input-device' | 'engine-failed'

export function createCapture({ fd, send }: { fd: number | null; send: Send }) {
  let stopRunning: (() => void) | null = null

  function start(requestId: string, deviceLabel?: string): void {
    stop()
    if (fd === null) {
      send('audio-capture-error', { requestId, code: 'engine-failed', message: 'There is no audio pipe' })
      return
    }
    Gst.init(null)
    let flowing = false

    const pipeline = Gst.Pipeline.new(null)
    const source =
      (deviceLabel && findMicrophone(deviceLabel)) || Gst.ElementFactory.make('autoaudiosrc', null)
    const convert = Gst.ElementFactory.make('audioconvert', null)
    const resample = Gst.ElementFactory.make('audioresample', null)
    const format = Gst.ElementFactory.make('capsfilter', null)
    const sink = Gst.ElementFactory.make('fdsink', null)
    const parts = [source, convert, resample, format, sink]
    if (parts.some((part) => !part)) {
      send('audio-capture-error', {
        requestId,
        code: 'engine-failed',
        message: 'Sound support is incomplete',
      })
      return
    }
    shortenBuffers(source)
    if (source instanceof Gst.Bin) {
      source.connect('deep-element-added', (_: unknown, __: unknown, inner: unknown) => shortenBuffers(inner))
    }
    format.caps = Gst.Caps.from_string('audio/x-raw,format=S16LE,rate=16000,channels=1,layout=interleaved')
    sink.fd = fd
    sink.sync = false
    for (const part of parts) pipeline.add(part)
    for (const [index, part] of parts.entries()) if (index > 0) parts[index - 1].link(part)

    const bus = pipeline.get_bus()
    bus.add_signal_watch()
    const watch = bus.connect('message', (_: unknown, message: Native) => {
      switch (message.type) {
        // The sink is done waiting once the first buffer has reached it.
        case Gst.MessageType.ASYNC_DONE:
          if (flowing) return
          flowing = true
          send('audio-capture-started', { requestId })
          return
        // Without any microphone the automatic source warns, and then delivers silence.
        case Gst.MessageType.WARNING:
          if (message.src === source) failed('no-input-device', 'No microphone was found')
          return
        case Gst.MessageType.ERROR: {
          const [error] = message.parse_error()
          return failed(codeOf(error), error.message)
        }
        case Gst.MessageType.EOS:
          return failed('engine-failed', 'The microphone ended the recording')
      }
    })

    function failed(code: ErrorCode, message: string): void {
      stop()
      if (flowing) send('audio-capture-stopped')
      else send('audio-capture-error', { requestId, code, message })
    }

    stopRunning = () => {
      bus.disconnect(watch)
      bus.remove_signal_watch()
      // Returns once the writing thread has ended: nothing of this take can land in the next.
      pipeline.set_state(Gst.State.NULL)
    }
    pipeline.set_state(Gst.State.PLAYING)
  }

  function stop(): void {
    stopRunning?.()
    stopRunning = null
  }

  return { start, stop }
}

function shortenBuffers(element: Native): void {
  if ('latency_time' in element) element.latency_time = BUFFER_US
}

function codeOf(error: Native): ErrorCode {
  const is = (code: number) => error.matches(Gst.ResourceError.quark(), code)
  if (is(Gst.ResourceError.NOT_AUTHORIZED)) return 'permission-denied'
  if (is(Gst.ResourceError.NOT_FOUND) || is(Gst.ResourceError.OPEN_READ)) return 'no-input-device'
  return 'engine-failed'
}
