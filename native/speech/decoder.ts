import GLib from 'gi://GLib'
import Gst from 'gi://Gst?version=1.0'
import type { Native } from '../../gjs/native'

/** Follows more guesses than the element would by itself, but only the best of them: more words right, less work. */
const SEARCH = 'beam=1e-60 pbeam=1e-60 wbeam=1e-40 maxhmmpf=3000'
const BYTES_PER_SECOND = 4 * 16_000
const PIPELINE = [
  'appsrc name=audio format=time block=false max-bytes=0',
  'caps=audio/x-raw,format=F32LE,rate=16000,channels=1,layout=interleaved',
  // Dithering would turn silence into noise.
  '! audioconvert dithering=none ! audio/x-raw,format=S16LE',
  // Sound that comes faster than it is understood waits here, whatever its length.
  '! queue max-size-time=0 max-size-bytes=0 max-size-buffers=0',
  `! pocketsphinx name=words ${SEARCH}`,
  '! fakesink sync=false async=false',
].join(' ')

interface DecoderEvents {
  /** The words since the last pause: each guess replaces the one before, until a pause makes them final. */
  onWords(words: string, isFinal: boolean): void
  /** All the sound up to `end` is worked through. */
  onEnd(): void
  /** The library has failed, and nothing follows. */
  onError(message: string): void
}

/** Whether this computer can turn speech into words. Finds out without loading the models. */
export const canRecognize = (): boolean => Gst.ElementFactory.find('pocketsphinx') !== null

export const secondsOf = (samples: Uint8Array): number => samples.length / BYTES_PER_SECOND

/** The library that turns sound into words: 32-bit float samples, 16 kHz, one channel. */
export function createDecoder({ onWords, onEnd, onError }: DecoderEvents) {
  const pipeline = Gst.parse_launch(PIPELINE)
  const audio = pipeline.get_by_name('audio')
  const words = pipeline.get_by_name('words')
  const bus = pipeline.get_bus()
  let isOpen = true
  let seconds = 0

  bus.add_signal_watch()
  bus.connect('message', (_bus: unknown, message: Native) => {
    if (message.type === Gst.MessageType.ELEMENT) hear(message)
    if (message.type === Gst.MessageType.EOS) onEnd()
    if (message.type === Gst.MessageType.ERROR) onError(message.parse_error()[0].message)
  })
  // Loading the models takes half a second, during which the caller must be able to go on listening.
  GLib.idle_add(GLib.PRIORITY_DEFAULT_IDLE, () => {
    if (isOpen) pipeline.set_state(Gst.State.PLAYING)
    return GLib.SOURCE_REMOVE
  })

  function hear(message: Native): void {
    const result = message.get_structure()
    if (result?.get_name() === 'pocketsphinx')
      onWords(result.get_value('hypothesis') ?? '', result.get_value('final'))
  }

  return {
    /** The folder of the model that it listens with. Another one can be set at once, before it is loaded. */
    get model(): string {
      return words.hmm
    },
    set model(folder: string) {
      words.hmm = folder
    },
    /** How much sound it was given, since `again` if that was called. */
    seconds: (): number => seconds,
    feed(samples: Uint8Array): void {
      const piece = Gst.Buffer.new_wrapped(samples)
      // The library says what it has heard so far by this clock.
      piece.pts = seconds * Gst.SECOND
      seconds += secondsOf(samples)
      audio.emit('push-buffer', piece)
    },
    end: (): void => audio.emit('end-of-stream'),
    /** Takes sound anew after its end. It stays loaded, and what it has learned of the voice with it. */
    again(): void {
      seconds = 0
      pipeline.set_state(Gst.State.READY)
      pipeline.set_state(Gst.State.PLAYING)
    },
    close(): void {
      isOpen = false
      bus.remove_signal_watch()
      pipeline.set_state(Gst.State.NULL)
    },
  }
}
