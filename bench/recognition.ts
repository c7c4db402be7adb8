// How much of what people say is understood on this device, and how long they wait for it.

import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { createOneShotSpeech } from '../main/speech/device/one-shot'
import { MacosSpeechService } from '../main/speech/device/streaming'
import { speak } from '../services/speech/speak'
import { levenshtein } from '../shared/dictionary/similarity'
import { int16ToFloat32 } from '../shared/speech/samples'
import { median } from './quantile'
import type { BenchRow } from './row'
import { PHRASES, SENTENCES } from './sentences'

const arch = process.arch === 'arm64' ? 'arm64' : 'x86_64'
const PROGRAM = join(
  import.meta.dirname,
  `../native/macos-widget/.build/${arch}-apple-macosx/release/WembrixSpeech.app/Contents/MacOS/WembrixSpeech`,
)
const VOICES = ['kal16', 'awb', 'rms', 'slt']
const SAMPLES_PER_MS = 16
const PIECE_MS = 20
/** From the press of the key to the first word, and from the last one to the release. */
const QUIET_MS = { before: 600, after: 350 }
/** Takes of all lengths, some of which end just when an unknown voice is heard again. */
const TIMED = ['thank you', 'see you soon', ...SENTENCES.slice(0, 8)]

const folder = mkdtempSync(join(tmpdir(), 'recognition-bench-'))

/** A person whom the recogniser doesn't know yet. */
function meet(voice: string, name = voice) {
  const spawnProgram = () => spawn(PROGRAM, [join(folder, name)], { stdio: 'pipe' })
  const deps = { available: true, spawn: spawnProgram }
  const stream = new MacosSpeechService(deps)

  function take(text: string): Float32Array {
    const words = int16ToFloat32(speak(text, voice))
    const samples = new Float32Array(words.length + (QUIET_MS.before + QUIET_MS.after) * SAMPLES_PER_MS)
    samples.set(words, QUIET_MS.before * SAMPLES_PER_MS)
    return samples
  }

  return {
    hear: (text: string) => createOneShotSpeech(deps).transcribeAudioWithAppleSpeech(take(text)),
    /** Milliseconds from the last sound to the text, with the sound at the pace of speech. */
    async wait(text: string): Promise<number> {
      const samples = take(text)
      await stream.startStream(() => {})
      const startedAt = performance.now()
      for (let ms = 0; ms * SAMPLES_PER_MS < samples.length; ms += PIECE_MS) {
        await sleep(startedAt + ms + PIECE_MS - performance.now())
        await stream.streamAudio(samples.slice(ms * SAMPLES_PER_MS, (ms + PIECE_MS) * SAMPLES_PER_MS))
      }
      const spokenAt = performance.now()
      await stream.stopStream()
      return performance.now() - spokenAt
    },
  }
}

const wrongWords = (heard: string, said: string): number =>
  levenshtein(heard.split(' ').filter(Boolean), said.split(' '))

async function listenTo(voice: string) {
  const person = meet(voice)
  const wrong = { sentences: 0, phrases: 0 }
  for (const [at, sentence] of SENTENCES.entries()) {
    wrong.sentences += wrongWords(await person.hear(sentence), sentence)
    const phrase = at % 3 === 0 && PHRASES[at / 3]
    if (phrase) wrong.phrases += wrongWords(await person.hear(phrase), phrase)
  }
  return wrong
}

export async function run(): Promise<BenchRow[]> {
  try {
    const heard = await Promise.all(VOICES.map(listenTo))
    const share = (kind: 'sentences' | 'phrases', texts: string[]) => {
      const wrong = heard.reduce((sum, voice) => sum + voice[kind], 0)
      const words = VOICES.length * texts.join(' ').split(' ').length
      return `${((100 * wrong) / words).toFixed(1)} % (${wrong} of ${words})`
    }
    const known = meet('slt')
    const first: number[] = []
    const later: number[] = []
    for (const [at, text] of TIMED.entries()) {
      const stranger = meet('slt', `stranger-${at}`)
      const [firstMs, laterMs] = await Promise.all([stranger.wait(text), known.wait(text)])
      first.push(firstMs)
      later.push(laterMs)
    }
    const waits = (name: string, times: number[]): BenchRow => ({
      name,
      value: `${median(times).toFixed(0)} ms, at most ${Math.max(...times).toFixed(0)} ms`,
    })
    return [
      { name: 'wrong words in everyday sentences, four voices', value: share('sentences', SENTENCES) },
      { name: 'wrong words in phrases of one or two', value: share('phrases', PHRASES) },
      waits('last sound to text', later),
      waits('the same in a person’s first take', first),
    ]
  } finally {
    rmSync(folder, { recursive: true })
  }
}
