// From the microphone's sound to text, with the real programs and the real local service.

import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { createSpeechService } from '../../services/speech/service'
import { speak } from '../../services/speech/speak'
import { WIDGET_BRIDGE_CHANNELS, type WidgetBridgeMessage } from '../desktop/widget/channels'
import { createRuntimeClock } from '../runtime/clock'
import { createSpeech, SPEECH_PROGRAM, type Speech } from './speech'

const root = fileURLToPath(new URL('../..', import.meta.url))
const arch = process.arch === 'arm64' ? 'arm64' : 'x86_64'
const program = join(
  root,
  SPEECH_PROGRAM.packageDirectory,
  `.build/${arch}-apple-macosx/release`,
  SPEECH_PROGRAM.binaryName,
)
const server = createServer((_, response) => response.end())
const service = createSpeechService({ server, acceptsKey: (key) => key === 'key', log: () => {} })
const folder = mkdtempSync(join(tmpdir(), 'speech-'))
let speech: Speech
let tokenRequests = 0

beforeAll(async () => {
  execFileSync('npx', ['tsx', 'scripts/build.ts', 'recognizer', 'speech'], { cwd: root })
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
})
afterAll(() => {
  service.close()
  server.close()
  rmSync(folder, { recursive: true })
})

beforeEach(() => {
  service.setFaults({})
  tokenRequests = 0
  speech = createSpeech({
    folder,
    speechUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    backend: {
      baseUrl: 'http://backend',
      apiFetch: async () => {
        tokenRequests++
        return Response.json({ api_key: 'key' })
      },
    },
    canRecognize: true,
    resolveSpeechProgram: () => program,
    widget: { isRunning: () => true, send: confirmCapture },
    broadcast: () => {},
    notifyRuntimeModeChanged: () => {},
    notifyRuntimeModeSetByWindow: () => {},
    fetch,
    clock: createRuntimeClock(),
  })
})

/** The widget program opens the microphone at once. */
function confirmCapture({ channel, payload }: WidgetBridgeMessage): void {
  if (channel !== WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_START) return
  setTimeout(() =>
    speech.capture.onMessage({ channel: WIDGET_BRIDGE_CHANNELS.AUDIO_CAPTURE_STARTED, payload }),
  )
}

/** Plays the sentence into the microphone's pipe, as fast as somebody would say it. */
async function say(sentence: string): Promise<void> {
  const samples = speak(sentence)
  const bytes = new Uint8Array(samples.buffer)
  for (let at = 0; at < bytes.length; at += 960) {
    speech.capture.onPcm(bytes.subarray(at, at + 960))
    await new Promise((next) => setTimeout(next, 28))
  }
}

async function take(sentence: string) {
  const { engine } = speech.takes
  await Promise.all([engine.start({}), say(sentence)])
  return engine.stop()
}

it('hears Pro takes word for word, with one key for all of them', async () => {
  const first = await take('the children are playing in the garden')
  expect(first.text).toMatch(/children are playing in the garden/)
  expect(first.incomplete).toBe(false)
  expect(first.audio).toEqual(speak('the children are playing in the garden'))
  expect((await take('two cups of coffee')).text).toMatch(/coffee/)
  expect(tokenRequests).toBe(1)
  await expect.poll(service.openSockets).toBe(0)
}, 20_000)

it('keeps the words that are spoken before the service answers', async () => {
  service.setFaults({ handshakeDelayMs: 2000 })
  expect((await take('the children are playing in the garden')).text).toMatch(/^the children/)
}, 20_000)

it('gives what was understood when the service never confirms the end', async () => {
  service.setFaults({ neverConfirm: true })
  const { text, incomplete } = await take('the children are playing in the garden')
  expect(text).toMatch(/children are playing/)
  expect(incomplete).toBe(true)
}, 20_000)

it('keeps sound and words for a rescue when the connection breaks', async () => {
  service.setFaults({ dropAfterMs: 1500 })
  const patches = vi.fn()
  speech.takes.engine.subscribe(patches)
  await take('the children are playing in the garden')
  const rescue = patches.mock.calls.map(([patch]) => patch.rescue).find(Boolean)
  expect(rescue).toMatchObject({ reason: 'unexpected_socket_close' })
  expect(speech.takes.engine.getCapturedAudio().length).toBeGreaterThan(16_000)
}, 20_000)

it('hears Basic takes without any service', async () => {
  await speech.takes.applyTranscriptionMode('macos-speech')
  const { text, incomplete } = await take('the children are playing in the garden')
  expect(text).toMatch(/children are playing in the garden/)
  expect(incomplete).toBe(false)
  expect(tokenRequests).toBe(0)
}, 20_000)
