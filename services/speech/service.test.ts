import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { mergeInt16Chunks } from '../../shared/speech/samples'
import { createSpeechService, SPEECH_PATH } from './service'
import { speak } from './speak'

const server = createServer()
const log: Record<string, unknown>[] = []
const service = createSpeechService({
  server,
  acceptsKey: (key) => key === 'good',
  log: (entry) => log.push(entry),
})

beforeAll(async () => {
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
})
afterAll(() => {
  service.close()
  server.close()
})

/** Whoever is silent for so long may have finished. */
const QUIET = new Int16Array(8000)

interface Message {
  tokens?: { text: string; is_final: boolean }[]
  error_code?: number
}

/** Speaks the sentence into a new socket, ends once the first words are back, and returns everything that came back. */
async function dictate(sentence: string, key = 'good'): Promise<Message[]> {
  const audio = mergeInt16Chunks([speak(sentence), QUIET])
  const socket = new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}${SPEECH_PATH}`)
  const messages: Message[] = []
  await new Promise((open) => socket.once('open', open))
  const format = { audio_format: 's16le', sample_rate: 16_000, num_channels: 1 }
  socket.send(JSON.stringify({ api_key: key, ...format }))
  for (let at = 0; at < audio.length; at += 1600) socket.send(audio.subarray(at, at + 1600))
  const closed = new Promise((end) => {
    socket.once('close', end)
    socket.on('message', (data) => {
      const message: Message = JSON.parse(String(data))
      messages.push(message)
      if (!message.tokens?.some(({ text }) => text === '<fin>')) return
      socket.send(new Uint8Array())
      socket.close()
    })
  })
  const hasGuess = new Promise<void>((heard) => {
    socket.on('message', () => messages.at(-1)?.tokens?.length && heard())
  })
  await Promise.race([hasGuess, closed])
  socket.send('{"type":"finalize"}')
  await closed
  return messages
}

const finalWords = (messages: Message[]) =>
  messages
    .flatMap(({ tokens = [] }) => tokens.filter(({ text, is_final }) => is_final && !text.startsWith('<')))
    .map(({ text }) => text.trim())

it('hears what is said, guesses first, and logs the take without key or words', async () => {
  const messages = await dictate('please call my brother before monday')
  const guesses = messages.flatMap(({ tokens = [] }) => tokens.filter(({ is_final }) => !is_final))
  expect(finalWords(messages)).toEqual(['Please', 'call', 'my', 'brother', 'before', 'Monday.'])
  expect(guesses.length).toBeGreaterThan(3)

  await expect
    .poll(() => log.map(({ speech }) => speech))
    .toEqual(['start', 'hearing', 'audio', 'understood', 'finalize', 'confirmed', 'end-of-audio', 'close'])
  expect(JSON.stringify(log)).not.toMatch(/good|brother/)
  expect(finalWords(await dictate('thank you'))).toEqual(['Thank', 'you.'])
})

it('refuses an unknown key, and breaks when told to', async () => {
  expect((await dictate('hello', 'bad'))[0]?.error_code).toBe(401)
  service.setFaults({ error: { code: 503, afterMs: 200 } })
  expect((await dictate('hello there')).at(-1)?.error_code).toBe(503)
  service.setFaults({ dropAfterMs: 100 })
  expect(finalWords(await dictate('hello there'))).toEqual([])
  service.setFaults({})
})
