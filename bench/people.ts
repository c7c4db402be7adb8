// People who read aloud, with their texts: Debian's package pocketsphinx-testdata.

import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { int16ToFloat32, pcmBufferToInt16 } from '../shared/speech/samples'
import { WAV_HEADER_BYTES } from '../shared/speech/wav'

/**
 * The package must be installed; without these files the reads throw.
 */
const FOLDER = '/usr/share/pocketsphinx/test/data'

interface Recording {
  sound: Float32Array
  text: string
}

/**
 * The header is cut off by its length alone and not looked at; a raw file has none and passes 0.
 */
const read = (file: string, headerBytes: number): Float32Array =>
  int16ToFloat32(pcmBufferToInt16(readFileSync(join(FOLDER, file)).subarray(headerBytes)))

/** Each line is like "<s> ten of clubs </s> (001)". */
function readFolder(folder: string, transcription: string): Recording[] {
  // The example yields the text "ten of clubs" and the name "001", hence the file 001.wav in the
  // same folder. Lines of another form are skipped silently.
  const lines = readFileSync(join(FOLDER, folder, transcription), 'utf8').matchAll(
    /<s> (.*?) +<\/s> \((.*)\)/g,
  )
  return [...lines].map(([, text = '', name]) => ({
    text,
    sound: read(join(folder, `${name}.wav`), WAV_HEADER_BYTES),
  }))
}

export const recordingsOfPeople = (): Recording[] => [
  ...readFolder('librivox', 'transcription'),
  ...readFolder('cards', 'cards.transcription'),
  { text: 'go forward ten meters', sound: read('goforward.raw', 0) },
]
