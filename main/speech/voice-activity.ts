import { SAMPLES_PER_MS } from '../../shared/speech/samples'

/** A sample at least this loud is speech, where full scale is 1. */
export const VOICE_LEVEL = 0.08

interface VoiceActivity {
  /** The loudest sample, 0 to 1. */
  level: number
  /** From the last sample as loud as speech to the end; null when there is none. */
  msSinceVoice: number | null
}

export function measureVoiceActivity(samples: Int16Array): VoiceActivity {
  const loud = VOICE_LEVEL * 32_768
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
