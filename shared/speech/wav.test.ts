import { expect, it } from 'vitest'
import { pcmBufferToInt16 } from './samples'
import { encodePcm16Wav } from './wav'

it('writes a WAV file that says how much sound it holds', () => {
  const file = Buffer.from(encodePcm16Wav(Int16Array.of(1, -2, 300)))
  expect(file.toString('latin1', 0, 4) + file.toString('latin1', 8, 16)).toBe('RIFFWAVEfmt ')
  expect([file.length, file.readUInt32LE(4), file.readUInt32LE(40)]).toEqual([50, 42, 6])
  expect([file.readUInt32LE(24), file.readUInt32LE(28)]).toEqual([16_000, 32_000])
  expect(pcmBufferToInt16(file.subarray(44))).toEqual(Int16Array.of(1, -2, 300))
  expect(encodePcm16Wav(new Int16Array())).toHaveLength(44)
})

it('drops half a sample at the end of a read', () => {
  expect(pcmBufferToInt16(Uint8Array.of(1, 0, 2))).toEqual(Int16Array.of(1))
})
