import { type RuntimeClock, raceTimeout, steadyNow } from '../../shared/clock'
import { mergeInt16Chunks, SAMPLES_PER_MS, SILENCE_PEAK_THRESHOLD } from '../../shared/speech/samples'
import { VOICE_LEVEL } from './voice-activity'

/** How long the last word may go on after the release. */
const LAST_WORD_MS = 500
/** So long a silence ends the last word for good. What is soft at its end is heard until then. */
const QUIET = 340 * SAMPLES_PER_MS
/** No pause within a word is longer: whoever is loud again after one has begun another word. */
const PAUSE = 150 * SAMPLES_PER_MS
/** Nobody says a word in this time. */
const TOO_SHORT_FOR_A_WORD = 100 * SAMPLES_PER_MS
const STEP = 5 * SAMPLES_PER_MS
/** Where somebody speaks softly all the time, only what is softer than this share of their loudest sound is silence. */
const SOFTER_THAN_SPEECH = 0.25

interface Release {
  /** For how many samples nobody had spoken by then. */
  quiet: number
  /** How many samples from before the release are still on their way from the microphone. */
  late: number
  /** A sample of speech is at least as loud. */
  loud: number
  /** Softer than this nothing can be heard at all. */
  audible: number
}

interface ReleasedTake {
  /** All that was heard of it. */
  sound: readonly Int16Array[]
  /** Its loudest sample, where full scale is 1. */
  loudest: number
  lastSoundAt: number
  clock: RuntimeClock
}

export type LastWord = ReturnType<typeof hearLastWord>

/** People let go of the key while the last word still sounds: this goes on to hear that, and no longer. */
export function hearLastWord({ sound, loudest, lastSoundAt, clock }: ReleasedTake) {
  const releasedAt = steadyNow()
  const loud = 32_768 * Math.min(VOICE_LEVEL, Math.max(SILENCE_PEAK_THRESHOLD, loudest * SOFTER_THAN_SPEECH))
  const word = createLastWord({
    quiet: countQuiet(sound, loud),
    late: (releasedAt - lastSoundAt) * SAMPLES_PER_MS,
    loud,
    audible: 32_768 * SILENCE_PEAK_THRESHOLD,
  })
  let end = (): void => {}
  const ended = new Promise<void>((resolve) => {
    end = resolve
  })

  /** Waits for the sound of the last moments, which is still on its way, but not after silence. */
  async function waitForEnd(): Promise<void> {
    while (!word.isOver()) {
      const now = steadyNow()
      const left = Math.min(releasedAt + LAST_WORD_MS - now, lastSoundAt + word.endsInMs() - now)
      if (left <= 0 || (await raceTimeout(clock, ended, left, 'later')) !== 'later') break
    }
  }

  return {
    /** What of this still belongs to the take. */
    take(samples: Int16Array): Int16Array {
      lastSoundAt = steadyNow()
      const taken = word.take(samples)
      if (word.isOver()) end()
      return taken
    },
    /** Nothing more is to be heard. */
    end,
    /** Resolves at the end of the word with what of it was held back. */
    rest: waitForEnd().then(word.end),
  }
}

/** Tells the last word from whatever is said after it, which is meant for somebody else and never given out. */
export function createLastWord({ quiet, late, loud, audible }: Release) {
  let left = late + LAST_WORD_MS * SAMPLES_PER_MS
  let isOver = quiet + late >= QUIET && late < TOO_SHORT_FOR_A_WORD
  /** Soft sound after a pause: the end of the last word, or the beginning of another one. */
  const doubtful: Int16Array[] = []

  /** Gives what was doubtful: it is no other word. */
  function end(): Int16Array {
    isOver = true
    return mergeInt16Chunks(doubtful.splice(0))
  }

  return {
    isOver: () => isOver,
    /** In so many milliseconds after the last sound it is over, unless something louder comes. */
    endsInMs: () =>
      late < TOO_SHORT_FOR_A_WORD
        ? Math.max(0, Math.min(left, Math.max(QUIET - quiet, late)) / SAMPLES_PER_MS)
        : // Whole words may still be on their way.
          Number.POSITIVE_INFINITY,
    end,

    /** What of this still belongs to the take. */
    take(samples: Int16Array): Int16Array {
      const taken: Int16Array[] = []
      for (let at = 0; at < samples.length && !isOver; at += STEP) {
        const step = samples.subarray(at, at + STEP)
        const peak = step.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0)
        const isLoud = peak >= loud
        const isAfterRelease = late <= 0
        if (isLoud && isAfterRelease && quiet >= PAUSE) {
          // It was the soft beginning of another word.
          end()
          break
        }
        quiet = isLoud ? 0 : quiet + step.length
        late -= step.length
        left -= step.length
        // Silence goes on at once: held back until the end, it would keep the service busy while people wait.
        const isDoubtful = doubtful.length > 0 || peak >= audible
        if (isAfterRelease && quiet > PAUSE && isDoubtful) doubtful.push(step)
        else taken.push(step)
        if (left > 0 && (quiet < QUIET || late > 0)) continue
        taken.push(end())
      }
      return mergeInt16Chunks(taken)
    },
  }
}

/** How many samples at the end are softer than speech, as far as that matters here. */
function countQuiet(sound: readonly Int16Array[], loud: number): number {
  let quiet = 0
  for (let i = sound.length - 1; i >= 0 && quiet < QUIET; i--) {
    const chunk = sound[i]!
    const lastLoud = chunk.findLastIndex((sample) => Math.abs(sample) >= loud)
    quiet += chunk.length - 1 - lastLoud
    if (lastLoud >= 0) break
  }
  return quiet
}
