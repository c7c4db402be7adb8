import GLib from 'gi://GLib'
import Gst from 'gi://Gst?version=1.0'

/** Follows more guesses than the element would by itself, but only the best of them: more words right, less work. */
const SEARCH = 'beam=1e-60 pbeam=1e-60 wbeam=1e-40 maxhmmpf=3000'
const BYTES_PER_SECOND = 4 * 16_000
/** No voice is as soft as this, but the rustle of a quiet room is. */
const QUIET = 0.006
const PIPELINE = [
  'appsrc name=audio format=time block=false max-bytes=0',
  'caps=audio/x-raw,format=F32LE,rate=16000,channels=1,layout=interleaved',
  // Dithering would turn silence into noise.
  '! audioconvert dithering=none ! audio/x-raw,format=S16LE',
  // Sound that comes faster than it is understood waits here, whatever its length.
  '! queue max-size-time=0 max-size-bytes=0 max-size-buffers=0',
  `! pocketsphinx name=recognizer ${SEARCH}`,
  '! fakesink sync=false async=false',
].join(' ')

export interface RecognizerEvents {
  /** `confirmed` is everything understood up to the last pause, `tentative` the current guess after it. */
  onText(confirmed: string, tentative: string): void
  /** All the sound is worked through; nothing follows. */
  onEnd(confirmed: string): void
  onError(message: string): void
}

/** Asks without loading the models. */
export function canRecognize(): boolean {
  Gst.init(null)
  return Gst.ElementFactory.find('pocketsphinx') !== null
}

/** Understands one stream of speech while it is spoken: 32-bit float samples, 16 kHz, one channel. */
export function createRecognizer({ onText, onEnd, onError }: RecognizerEvents) {
  Gst.init(null)
  const pipeline = Gst.parse_launch(PIPELINE)
  const audio = pipeline.get_by_name('audio')
  const bus = pipeline.get_bus()
  const segments: string[] = []
  let open = true
  let bytes = 0
  let begun = false

  bus.add_signal_watch()
  bus.connect('message', (_bus: unknown, message: { type: number; parse_error(): [{ message: string }] }) => {
    if (message.type === Gst.MessageType.ELEMENT) hear(message)
    if (message.type === Gst.MessageType.EOS) finished(() => onEnd(segments.join(' ')))
    if (message.type === Gst.MessageType.ERROR) finished(() => onError(message.parse_error()[0].message))
  })
  // Loading the models takes half a second, during which the caller must be able to go on listening.
  GLib.idle_add(GLib.PRIORITY_DEFAULT_IDLE, () => {
    if (open) pipeline.set_state(Gst.State.PLAYING)
    return GLib.SOURCE_REMOVE
  })

  // biome-ignore lint/suspicious/noExplicitAny: a message of the untyped library
  function hear(message: any): void {
    const result = message.get_structure()
    if (result?.get_name() !== 'pocketsphinx') return
    const words: string = result.get_value('hypothesis') ?? ''
    if (!result.get_value('final')) return onText(segments.join(' '), words)
    if (words) segments.push(words)
    onText(segments.join(' '), '')
  }

  /** The report goes first: unloading the models takes a while, and somebody waits for the words. */
  function finished(report: () => void): void {
    if (open) report()
    close()
  }

  function close(): void {
    if (!open) return
    open = false
    bus.remove_signal_watch()
    pipeline.set_state(Gst.State.NULL)
  }

  /** Its place in time goes with each piece: the element says what it has heard so far by that clock. */
  function push(samples: Uint8Array): void {
    // The element would measure the voice by the rustle before it, and mishear the first words.
    begun ||= new Float32Array(samples.slice().buffer).some((sample) => Math.abs(sample) > QUIET)
    const piece = Gst.Buffer.new_wrapped(begun ? samples : new Uint8Array(samples.length))
    piece.pts = (bytes / BYTES_PER_SECOND) * Gst.SECOND
    bytes += samples.length
    audio.emit('push-buffer', piece)
  }

  return {
    push,
    /** Works through what is still waiting, then calls `onEnd`. */
    finish: (): void => audio.emit('end-of-stream'),
    close,
  }
}

export type Recognizer = ReturnType<typeof createRecognizer>
