import GLib from 'gi://GLib'
import { createDecoder, secondsOf } from './decoder'
import { recallVoice } from './voice-memory'

/** No voice is as soft as this, but the rustle of a quiet room is. */
const QUIET = 0.006
/** So much of the room is heard before the voice, to tell the two apart. More would count as part of the voice. */
const ROOM_SECONDS = 0.5
/** From so much sound it can be told how a voice sounds. */
const SAMPLE_SECONDS = 2
/** A sample that comes faster is not live. It is heard only once, for its words are waited for. */
const LIVE_SAMPLE_US = 1_000_000

export interface RecognizerEvents {
  /** `confirmed` is everything understood up to the last pause, `tentative` the current guess after it. */
  onText(confirmed: string, tentative: string): void
  /** All the sound is worked through; nothing follows. */
  onEnd(confirmed: string): void
  onError(message: string): void
}

/**
 * Understands one stream of speech while it is spoken. The beginning of a voice that it doesn't know is heard twice:
 * first to learn how it sounds, then for its words.
 */
export function createRecognizer({ onText, onEnd, onError }: RecognizerEvents, readLog: () => string) {
  const decoder = createDecoder({
    onWords: hear,
    onEnd: () => (stage === 'learning' ? hearAgain() : finished(conclude)),
    onError: (message) => finished(() => onError(message)),
  })
  const voice = recallVoice(decoder.model, readLog)
  decoder.model = voice.model

  /** Nobody has spoken yet; an unknown voice is heard, and then learned; from there on only the words count. */
  let stage: 'room' | 'sample' | 'learning' | 'words' = 'room'
  /** Sound that is still to be heard, or to be heard again. */
  const kept: Uint8Array[] = []
  const segments: string[] = []
  let begunAt = 0
  let isFinished = false
  let isOpen = true

  function push(samples: Uint8Array): void {
    if (stage !== 'room') return listen(samples)
    kept.push(samples)
    if (isQuiet(samples)) {
      while (kept.slice(1).reduce((sum, piece) => sum + secondsOf(piece), 0) >= ROOM_SECONDS) kept.shift()
      return
    }
    begunAt = GLib.get_monotonic_time()
    stage = voice.isKnown ? 'words' : 'sample'
    kept.splice(0).forEach(listen)
  }

  function listen(samples: Uint8Array): void {
    if (stage !== 'words') kept.push(samples)
    if (stage !== 'learning') decoder.feed(samples)
    if (stage === 'sample' && decoder.seconds() >= SAMPLE_SECONDS) learn()
  }

  /** The end of its sound is where the library learns. */
  function learn(): void {
    if (GLib.get_monotonic_time() - begunAt > LIVE_SAMPLE_US) {
      stage = 'learning'
      decoder.end()
    } else {
      stage = 'words'
      kept.length = 0
    }
  }

  function hearAgain(): void {
    stage = 'words'
    segments.length = 0
    decoder.again()
    kept.splice(0).forEach(decoder.feed)
    if (isFinished) decoder.end()
  }

  function hear(words: string, isFinal: boolean): void {
    if (isFinal && words) segments.push(words)
    const confirmed = segments.join(' ')
    const tentative = isFinal ? '' : words
    if (stage === 'words') onText(confirmed, tentative)
    else onText('', [confirmed, tentative].filter(Boolean).join(' '))
  }

  function conclude(): void {
    if (segments.length > 0 && decoder.seconds() >= SAMPLE_SECONDS) voice.learn(decoder.seconds())
    onEnd(segments.join(' '))
  }

  /** The report goes first: unloading the models takes a while, and somebody waits for the words. */
  function finished(report: () => void): void {
    if (isOpen) report()
    close()
  }

  function close(): void {
    if (isOpen) decoder.close()
    isOpen = false
  }

  return {
    push,
    /** Works through what is still waiting, then calls `onEnd`. */
    finish(): void {
      isFinished = true
      if (stage !== 'learning') decoder.end()
    },
    close,
  }
}

const isQuiet = (samples: Uint8Array): boolean =>
  new Float32Array(samples.slice().buffer).every((sample) => Math.abs(sample) <= QUIET)

export type Recognizer = ReturnType<typeof createRecognizer>
