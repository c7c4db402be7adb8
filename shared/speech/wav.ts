export const DEFAULT_WAV_SAMPLE_RATE = 16_000
export const WAV_HEADER_BYTES = 44

/** One channel of 16-bit samples as a WAV file. */
export function encodePcm16Wav(
  samples: Int16Array,
  sampleRate = DEFAULT_WAV_SAMPLE_RATE,
): Uint8Array<ArrayBuffer> {
  const audioBytes = samples.length * 2
  const file = new Uint8Array(WAV_HEADER_BYTES + audioBytes)
  const view = new DataView(file.buffer)
  const text = (offset: number, value: string) => {
    for (let i = 0; i < value.length; i++) view.setUint8(offset + i, value.charCodeAt(i))
  }
  text(0, 'RIFF')
  view.setUint32(4, 36 + audioBytes, true)
  text(8, 'WAVEfmt ')
  view.setUint32(16, 16, true) // size of the format block
  view.setUint16(20, 1, true) // integer PCM
  view.setUint16(22, 1, true) // channels
  view.setUint32(24, sampleRate, true)
  view.setUint32(28, sampleRate * 2, true)
  view.setUint16(32, 2, true) // bytes a frame
  view.setUint16(34, 16, true) // bits a sample
  text(36, 'data')
  view.setUint32(40, audioBytes, true)
  // Every machine that this runs on stores samples in the file's own byte order.
  new Int16Array(file.buffer, WAV_HEADER_BYTES).set(samples)
  return file
}
