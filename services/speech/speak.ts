import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pcmBufferToInt16 } from '../../shared/speech/samples'
import { WAV_HEADER_BYTES } from '../../shared/speech/wav'

/** The sentence as a voice says it, for tests and measurements: 16 kHz, one channel. */
export function speak(sentence: string, voice = 'slt'): Int16Array {
  const folder = mkdtempSync(join(tmpdir(), 'speech-'))
  try {
    const file = join(folder, 'sentence.wav')
    execFileSync('flite', ['-voice', voice, '-t', sentence, '-o', file])
    return pcmBufferToInt16(readFileSync(file).subarray(WAV_HEADER_BYTES))
  } finally {
    rmSync(folder, { recursive: true })
  }
}
