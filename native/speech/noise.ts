// Makes steady noise softer, such as a fan's or a poor microphone's: beside it the recogniser hears wrong words.

import { FRAME } from './voice'

const STEP = FRAME / 4
const BINS = FRAME / 2 + 1
/** A frame that holds a voice less likely than this is only the room. */
const ROOM = 0.3
/** The noise in fewer frames than these (130 ms) is not known well enough. */
const KNOWN_FRAMES = 4
/** Beside speech that is so many times stronger, 20 dB, noise does no harm worth a change. */
const CLEAR = 100
/** Stands for the power of no noise at all, by which nothing can be divided. */
const NOTHING = 1e-12
/** What is left of the noise: to take more makes no more words right. */
const FLOOR = 0.2
/** How much of the last step's speech is expected in the next one: less lets noise twitter, more dulls consonants. */
const STEADINESS = 0.92

/** Fades each piece in and out. Applied twice to pieces a step apart, it adds up to 2. */
const FADE = Float64Array.from({ length: FRAME }, (_, i) => Math.sin((Math.PI * i) / FRAME))
const COSINE = Float64Array.from({ length: FRAME / 2 }, (_, i) => Math.cos((2 * Math.PI * i) / FRAME))
const SINE = Float64Array.from({ length: FRAME / 2 }, (_, i) => Math.sin((2 * Math.PI * i) / FRAME))
const BITS = Math.log2(FRAME)
const REVERSED = Uint16Array.from({ length: FRAME }, (_, i) =>
  Number.parseInt(i.toString(2).padStart(BITS, '0').split('').reverse().join(''), 2),
)

/**
 * The same sound with less noise; clear speech is given back untouched. `voice` has how likely each frame of 512
 * samples holds a voice.
 */
export function softenNoise(samples: Float32Array, voice: ArrayLike<number>): Float32Array {
  const noise = noiseBeside(samples, voice)
  if (!noise) return samples
  const softened = new Float32Array(samples.length)
  const speech = new Float64Array(BINS)
  const real = new Float64Array(FRAME)
  const imaginary = new Float64Array(FRAME)
  for (let at = STEP - FRAME; at < samples.length; at += STEP) {
    cut(samples, at, real, imaginary)
    transform(real, imaginary)
    for (let bin = 0; bin < BINS; bin++) {
      const power = (real[bin]! ** 2 + imaginary[bin]! ** 2) / noise[bin]!
      const expected = STEADINESS * speech[bin]! + (1 - STEADINESS) * Math.max(0, power - 1)
      const share = expected / (1 + expected)
      speech[bin] = share * share * power
      const gain = Math.max(FLOOR, share)
      // The upper half mirrors the lower one. With its sign turned, the way there is also the way back.
      const mirrored = (FRAME - bin) % FRAME
      real[bin]! *= gain
      imaginary[bin]! *= -gain
      real[mirrored] = real[bin]!
      imaginary[mirrored] = -imaginary[bin]!
    }
    transform(real, imaginary)
    const end = Math.min(FRAME, samples.length - at)
    for (let i = Math.max(0, -at); i < end; i++) softened[at + i]! += (real[i]! * FADE[i]!) / (2 * FRAME)
  }
  return softened
}

/** The power of the room's noise in each bin; null when it is unknown, or too soft to matter. */
function noiseBeside(samples: Float32Array, voice: ArrayLike<number>): Float64Array | null {
  const room: Float64Array[] = []
  const speech = { frames: 0, power: 0 }
  const real = new Float64Array(FRAME)
  const imaginary = new Float64Array(FRAME)
  for (let frame = 0; (frame + 1) * FRAME <= samples.length && frame < voice.length; frame++) {
    cut(samples, frame * FRAME, real, imaginary)
    if (voice[frame]! < ROOM) {
      transform(real, imaginary)
      room.push(real.subarray(0, BINS).map((value, bin) => value ** 2 + imaginary[bin]! ** 2))
    } else {
      speech.frames++
      speech.power += real.reduce((sum, value) => sum + value ** 2, 0)
    }
  }
  if (room.length < KNOWN_FRAMES) return null
  const noise = Float64Array.from({ length: BINS }, (_, bin) => usual(room.map((powers) => powers[bin]!)))
  const noisePower = (2 / FRAME) * noise.reduce((sum, power) => sum + power, 0)
  const isClear = speech.power >= CLEAR * noisePower * speech.frames
  return isClear ? null : noise
}

/** The average power of noise, from its middle one: a click or the end of a word among them changes nothing. */
const usual = (powers: number[]): number =>
  Float64Array.from(powers).sort()[powers.length >> 1]! / Math.LN2 + NOTHING

/** One frame of the sound, with silence around the whole. */
function cut(samples: Float32Array, at: number, real: Float64Array, imaginary: Float64Array): void {
  for (let i = 0; i < FRAME; i++) real[i] = (samples[at + i] ?? 0) * FADE[i]!
  imaginary.fill(0)
}

/** Fourier's transform, in place. */
function transform(real: Float64Array, imaginary: Float64Array): void {
  for (let i = 0; i < FRAME; i++) {
    const j = REVERSED[i]!
    if (i >= j) continue
    ;[real[i], real[j]] = [real[j]!, real[i]!]
    ;[imaginary[i], imaginary[j]] = [imaginary[j]!, imaginary[i]!]
  }
  for (let half = 1; half < FRAME; half *= 2) {
    for (let k = 0; k < half; k++) {
      const cosine = COSINE[(k * FRAME) / 2 / half]!
      const sine = SINE[(k * FRAME) / 2 / half]!
      for (let low = k; low < FRAME; low += 2 * half) {
        const high = low + half
        const x = real[high]! * cosine + imaginary[high]! * sine
        const y = imaginary[high]! * cosine - real[high]! * sine
        real[high] = real[low]! - x
        imaginary[high] = imaginary[low]! - y
        real[low]! += x
        imaginary[low]! += y
      }
    }
  }
}
