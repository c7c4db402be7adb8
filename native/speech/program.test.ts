import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { afterEach, expect, it, vi } from 'vitest'
import { speak } from '../../services/speech/speak'
import { readMessages } from '../../shared/lines'
import { int16ToFloat32, mergeInt16Chunks } from '../../shared/speech/samples'

const arch = process.arch === 'arm64' ? 'arm64' : 'x86_64'
const PROGRAM = `../macos-widget/.build/${arch}-apple-macosx/release/WembrixSpeech.app/Contents/MacOS/WembrixSpeech`
const PIECE_SAMPLES = 320
const SECOND = 16_000
/** There is a quarter of an hour to listen to: a busy machine needs more than a minute for that. */
const LIMIT_MS = 240_000
vi.setConfig({ testTimeout: LIMIT_MS })

let program: ChildProcess
afterEach(() => void program.kill())

function start() {
  const child = spawn(process.execPath, [join(import.meta.dirname, PROGRAM)], {
    stdio: ['pipe', 'pipe', 'inherit'],
  })
  program = child
  const heard: Record<string, string>[] = []
  readMessages<Record<string, string>>(child.stdout, (event) => void heard.push(event))
  async function send(command: object): Promise<void> {
    if (!child.stdin.write(`${JSON.stringify(command)}\n`)) await once(child.stdin, 'drain')
  }
  async function play(samples: Float32Array): Promise<void> {
    for (let at = 0; at < samples.length; at += PIECE_SAMPLES) {
      const piece = Buffer.from(samples.slice(at, at + PIECE_SAMPLES).buffer)
      await send({ type: 'append-audio', audioBase64: piece.toString('base64') })
    }
  }
  return { heard, send, play }
}

it('still listens after a quarter of an hour, and writes nothing where nothing is said', async () => {
  const { heard, send, play } = start()
  await send({ type: 'start-stream' })
  await play(new Float32Array(900 * SECOND))
  await play(new Float32Array(5 * SECOND).map((_, at) => 0.2 * Math.sin(at / 10)))
  await send({ type: 'stop-stream' })
  await expect
    .poll(() => heard, { timeout: LIMIT_MS })
    .toEqual([{ type: 'ready' }, { type: 'error', message: 'No speech detected' }])
})

it('writes whole sentences, whatever their length, and cuts none in two where somebody thinks', async () => {
  // Somebody thinks at each stroke.
  const sentences = [
    'the hotel is close to the station | and has a large kitchen',
    'i will call you back | as soon as i am out of the office',
    'please remember to buy milk and bread | on the way home',
    'make sure that every window | is closed before you leave',
    'the car needs new tires | before the winter comes',
    'i left my keys on the table | next to the window',
  ]
  const sound = sentences.flatMap((sentence) => {
    const [begun = '', rest = ''] = sentence.split(' | ')
    return [speak(begun), new Int16Array(2 * SECOND), speak(rest), new Int16Array(0.7 * SECOND)]
  })
  const { heard, send, play } = start()
  await send({ type: 'start-stream' })
  await play(int16ToFloat32(mergeInt16Chunks(sound)))
  await send({ type: 'append-audio', audioBase64: '' })
  await send({ type: 'stop-stream' })
  await expect.poll(() => heard.at(-1)?.type, { timeout: LIMIT_MS }).toBe('stopped')
  const words = (text: string) => text.toLowerCase().replace(/[^a-z ]/g, '')
  const text = heard.at(-1)!.text!
  expect(words(text)).toBe(words(sentences.join(' ').replaceAll(' |', '')))
  expect(text).not.toMatch(/(station|back|bread|window|tires|table)\W*[.?!]\W* (and|as|on|is|before|next)\b/i)
})
