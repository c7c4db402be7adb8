import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, rmSync, truncateSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { speak } from '../../services/speech/speak'
import { readMessages } from '../../shared/lines'
import { int16ToFloat32 } from '../../shared/speech/samples'

const arch = process.arch === 'arm64' ? 'arm64' : 'x86_64'
const PROGRAM = `../macos-widget/.build/${arch}-apple-macosx/release/WembrixSpeech.app/Contents/MacOS/WembrixSpeech`
const PIECE_SAMPLES = 320

let voices: string
let program: ChildProcess

beforeEach(() => {
  voices = mkdtempSync(join(tmpdir(), 'voices-'))
})
afterEach(() => {
  program.kill()
  rmSync(voices, { recursive: true })
})

function start() {
  const child = spawn(join(import.meta.dirname, PROGRAM), [voices], { stdio: ['pipe', 'pipe', 'ignore'] })
  program = child
  const tells = (type: string) =>
    new Promise<Record<string, string>>((heard) => {
      readMessages<Record<string, string>>(child.stdout, (event) => {
        if (event.type === type) heard(event)
      })
    })
  async function send(command: object): Promise<void> {
    if (!child.stdin.write(`${JSON.stringify(command)}\n`)) await once(child.stdin, 'drain')
  }
  async function play(samples: Float32Array): Promise<void> {
    for (let at = 0; at < samples.length; at += PIECE_SAMPLES) {
      const piece = Buffer.from(samples.slice(at, at + PIECE_SAMPLES).buffer)
      await send({ type: 'append-audio', audioBase64: piece.toString('base64') })
    }
  }
  return { tells, send, play }
}

it('still listens after a quarter of an hour', async () => {
  const { tells, send, play } = start()
  const answer = tells('permission-status')
  await send({ type: 'start-stream' })
  await play(new Float32Array(45_000 * PIECE_SAMPLES))
  await send({ type: 'check-permission' })
  expect(await answer).toMatchObject({ message: 'granted' })
})

it('loses no word while it gets to know a voice, and remembers it', async () => {
  const sentence = 'the children are playing in the garden with the dog'
  const sound = int16ToFloat32(speak(sentence))

  async function take() {
    const { tells, send, play } = start()
    const stopped = tells('stopped')
    await send({ type: 'start-stream' })
    await play(sound)
    await send({ type: 'append-audio', audioBase64: '' })
    await send({ type: 'stop-stream' })
    const { text = '' } = await stopped
    program.kill()
    return text.split(' ')
  }
  const expectAllOf = (words: string[]) => {
    expect(words.filter((word) => sentence.split(' ').includes(word)).length).toBeGreaterThanOrEqual(9)
    expect(words.length).toBeLessThanOrEqual(11)
  }

  expectAllOf(await take())
  expect(readdirSync(voices)).toEqual(['feat.params'])
  expectAllOf(await take())
  // Now it listens with the model that it has fitted to the voice.
  expect(readdirSync(voices).length).toBeGreaterThan(5)
  truncateSync(join(voices, 'feat.params'), 100)
  expectAllOf(await take())
})
