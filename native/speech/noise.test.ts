import { expect, it } from 'vitest'
import { softenNoise } from './noise'

const FRAME = 512
const SECOND = 16_000
const tone = (i: number) => 0.2 * Math.sin(i / 5)
/** The same on each run, between -1 and 1. */
const noise = (i: number) => ((Math.sin(i * 12.9898) * 43_758.5453) % 1) * 0.1

/** A second of the room, then a second of a tone in it. */
function hear(room: (i: number) => number) {
  const samples = Float32Array.from({ length: 2 * SECOND }, (_, i) => room(i) + (i < SECOND ? 0 : tone(i)))
  const voice = Float32Array.from({ length: samples.length / FRAME }, (_, frame) =>
    (frame + 1) * FRAME <= SECOND ? 0.01 : 0.99,
  )
  return { samples, voice }
}

const loudness = (samples: Float32Array): number =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)

it('takes noise away and leaves what is said beside it', () => {
  const { samples, voice } = hear(noise)
  const softened = softenNoise(samples, voice)
  expect(loudness(softened.subarray(0, SECOND))).toBeLessThan(0.3 * loudness(samples.subarray(0, SECOND)))
  const left = softened.map((sample, i) => sample - tone(i)).subarray(1.2 * SECOND, 1.9 * SECOND)
  expect(loudness(left)).toBeLessThan(0.4 * loudness(samples.subarray(0, SECOND)))
})

it.each([
  ['clear speech', hear((i) => noise(i) / 10)],
  ['speech in a room without a sound', hear(() => 0)],
  ['a room in which nobody speaks', { ...hear(noise), voice: new Float32Array(62) }],
  ['speech from the first moment on', { ...hear(noise), voice: new Float32Array(62).fill(1) }],
  ['silence', { samples: new Float32Array(SECOND), voice: new Float32Array(31) }],
  ['nothing', { samples: new Float32Array(0), voice: [] }],
])('leaves %s as it is', (_, { samples, voice }) => {
  expect(softenNoise(samples, voice)).toBe(samples)
})
