import { SAMPLES_PER_MS } from '../../shared/speech/samples'

interface VoiceActivity {
  /** The loudest sample, 0 to 1. */
  level: number
  /** From the last sample as loud as speech to the end; null when there is none. */
  msSinceVoice: number | null
}

export function measureVoiceActivity(samples: Int16Array, threshold: number): VoiceActivity {
  const loud = threshold * 32_768
  let peak = 0
  let lastLoud = -1
  for (let i = 0; i < samples.length; i++) {
    const level = Math.abs(samples[i]!)
    if (level > peak) peak = level
    if (level >= loud) lastLoud = i
  }
  const msSinceVoice = lastLoud < 0 ? null : (samples.length - lastLoud) / SAMPLES_PER_MS
  return { level: peak / 32_768, msSinceVoice }
}
