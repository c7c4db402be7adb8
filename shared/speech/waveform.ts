// Level and bars of the live waveform.

const DEFAULT_WAVEFORM_SAMPLE_COUNT = 36
const DEFAULT_WAVEFORM_SENSITIVITY = 2.1
export const DEFAULT_WAVEFORM_UPDATE_RATE_MS = 33
const DEFAULT_WAVEFORM_LEVEL_SMOOTHING = 0.22
const METER_WINDOW_SAMPLES = 256
/** Sound straight from the microphone is quieter than what a page's audio analyser gives. */
const NATIVE_PCM_WAVEFORM_GAIN = 4
const MIN_BAR = 0.02

interface WaveformFrame {
  /** 0 to 1. */
  level: number
  /** The bars, oldest sound first, each 0.02 to 1. */
  samples: number[]
}

interface WaveformOptions {
  sampleCount?: number
  sensitivity?: number
  levelSmoothing?: number
  previousLevel?: number
}

const rmsToMeterLevel = (rms: number, sensitivity = DEFAULT_WAVEFORM_SENSITIVITY): number =>
  Math.min(1, rms * sensitivity * 3.6)

/** The level and the bars for samples between -1 and 1. */
export function buildLiveWaveformFrame(
  samples: ArrayLike<number>,
  {
    sampleCount = DEFAULT_WAVEFORM_SAMPLE_COUNT,
    sensitivity = DEFAULT_WAVEFORM_SENSITIVITY,
    levelSmoothing = DEFAULT_WAVEFORM_LEVEL_SMOOTHING,
    previousLevel = 0,
  }: WaveformOptions = {},
): WaveformFrame {
  const bucketSize = Math.max(1, Math.floor(samples.length / sampleCount))
  const target = rmsToMeterLevel(measure(samples, 0, samples.length).rms, sensitivity)
  const middle = (sampleCount - 1) / 2
  const bars = Array.from({ length: sampleCount }, (_, i) => {
    const { rms, peak } = measure(samples, i * bucketSize, Math.min(samples.length, (i + 1) * bucketSize))
    const height = Math.min(1, Math.max(rms, 0.7 * peak) * sensitivity * 4.4)
    const centreWeight = 1 - (0.18 * Math.abs(i - middle)) / Math.max(1, sampleCount / 2)
    return Math.max(MIN_BAR, height * centreWeight)
  })
  return { level: previousLevel * (1 - levelSmoothing) + target * levelSmoothing, samples: bars }
}

function measure(samples: ArrayLike<number>, from: number, to: number): { rms: number; peak: number } {
  let sum = 0
  let peak = 0
  for (let i = from; i < to; i++) {
    const sample = samples[i]!
    sum += sample * sample
    peak = Math.max(peak, Math.abs(sample))
  }
  return { rms: Math.sqrt(sum / Math.max(1, to - from)), peak }
}

/** Looks at the newest sound of a stream, at most once an interval. */
export function createPcmWaveformMeter(intervalMs = DEFAULT_WAVEFORM_UPDATE_RATE_MS) {
  const window = new Float32Array(METER_WINDOW_SAMPLES)
  let lastFrameAt = Number.NEGATIVE_INFINITY
  let previousLevel = 0

  return {
    push(samples: Int16Array, now: number): WaveformFrame | null {
      const count = Math.min(samples.length, window.length)
      window.copyWithin(0, count)
      for (let i = 0; i < count; i++)
        window[window.length - count + i] = samples[samples.length - count + i]! / 32_768
      if (now - lastFrameAt < intervalMs) return null
      lastFrameAt = now
      const sensitivity = DEFAULT_WAVEFORM_SENSITIVITY * NATIVE_PCM_WAVEFORM_GAIN
      const frame = buildLiveWaveformFrame(window, { sensitivity, previousLevel })
      previousLevel = frame.level
      return frame
    },
    reset(): void {
      window.fill(0)
      lastFrameAt = Number.NEGATIVE_INFINITY
      previousLevel = 0
    },
  }
}
