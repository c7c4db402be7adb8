import { expect, it } from 'vitest'
import { buildLiveWaveformFrame, createPcmWaveformMeter } from './waveform'

const loud = (samples: number) => new Int16Array(samples).fill(-32_768)

it('follows the sound, at most once an interval', () => {
  const meter = createPcmWaveformMeter()
  const first = meter.push(loud(1000), 0)
  expect(first?.level).toBeCloseTo(0.22)
  expect(first?.samples).toHaveLength(36)
  expect([first?.samples[0], first?.samples[17], first?.samples[35]]).toEqual([
    expect.closeTo(0.825),
    expect.closeTo(0.995),
    expect.closeTo(0.825),
  ])

  // Nothing to draw yet, but what was heard counts: newer sound pushes out the older.
  expect(meter.push(new Int16Array(128), 20)).toBeNull()
  const second = meter.push(new Int16Array(0), 33)
  expect([second?.samples[0], second?.samples[35]]).toEqual([expect.closeTo(0.825), 0.02])

  meter.reset()
  expect(meter.push(new Int16Array(10), 34)).toEqual({ level: 0, samples: Array(36).fill(0.02) })
})

it('falls slowly, and leaves bars without samples low', () => {
  const frame = buildLiveWaveformFrame([1, 1], { previousLevel: 1 })
  expect(frame.samples.slice(0, 3)).toEqual([expect.closeTo(0.825), expect.closeTo(0.835), 0.02])
  expect(buildLiveWaveformFrame([0], { previousLevel: 1 }).level).toBeCloseTo(0.78)
})
