export const DEFAULT_WAV_SAMPLE_RATE = 16000
export const WAV_HEADER_BYTES = 44

/** A WAV file of one channel of 16-bit samples. */
export function encodePcm16Wav(
  samples: Int16Array,
  sampleRate = DEFAULT_WAV_SAMPLE_RATE,
): Uint8Array<ArrayBuffer> {
  const audioBytes = samples.length * 2
  const file = new Uint8Array(WAV_HEADER_BYTES + audioBytes)
  const header = new DataView(file.buffer)
  const text = (at: number, word: string) => file.set(new TextEncoder().encode(word), at)
  text(0, 'RIFF')
  header.setUint32(4, 36 + audioBytes, true)
  text(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true)
  header.setUint16(22, 1, true)
  header.setUint32(24, sampleRate, true)
  header.setUint32(28, sampleRate * 2, true)
  header.setUint16(32, 2, true)
  header.setUint16(34, 16, true)
  text(36, 'data')
  header.setUint32(40, audioBytes, true)
  // Every processor that this runs on keeps samples in the order that the file wants.
  new Int16Array(file.buffer, WAV_HEADER_BYTES).set(samples)
  return file
}
