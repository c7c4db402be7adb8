/** Of all sound that is recorded here. */
export const SAMPLES_PER_MS = 16

/** The whole samples in these bytes. They are copied, since the buffer of the bytes may be used again. */
export function pcmBufferToInt16(bytes: Uint8Array): Int16Array<ArrayBuffer> {
  const samples = new Int16Array(bytes.length >> 1)
  new Uint8Array(samples.buffer).set(bytes.subarray(0, samples.byteLength))
  return samples
}

/** The bytes of these samples: the same memory, not a copy. */
export const pcmBytes = (samples: Int16Array): Uint8Array =>
  new Uint8Array(samples.buffer, samples.byteOffset, samples.byteLength)

/** One piece of sound from many, beginning with this sample of the whole. */
export function mergeInt16Chunks(chunks: readonly Int16Array[], from = 0): Int16Array<ArrayBuffer> {
  const length = chunks.reduce((sum, chunk) => sum + chunk.length, 0)
  const merged = new Int16Array(Math.max(0, length - from))
  let offset = -from
  for (const chunk of chunks) {
    const skipped = Math.max(0, -offset)
    if (skipped < chunk.length) merged.set(chunk.subarray(skipped), offset + skipped)
    offset += chunk.length
  }
  return merged
}

export function int16ToFloat32(samples: Int16Array): Float32Array<ArrayBuffer> {
  const floats = new Float32Array(samples.length)
  for (let i = 0; i < samples.length; i++) floats[i] = samples[i]! / 32_768
  return floats
}

/** Where full scale is 1, a recording whose loudest sample stays below this holds no speech. */
export const SILENCE_PEAK_THRESHOLD = 0.01
export const isSilent = (samples: Int16Array): boolean =>
  !samples.some((sample) => Math.abs(sample) / 32_768 >= SILENCE_PEAK_THRESHOLD)
