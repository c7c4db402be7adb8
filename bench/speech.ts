// What the core adds to the speech service's own time, and what a take costs while it lasts.

import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { WebSocket } from 'ws'
import { createPlayedSpeech } from '../main/speech/played-microphone.fixture'
import { createSpeechService } from '../services/speech/service'
import { speak } from '../services/speech/speak'
import type { BenchRow } from './row'

const TAKES = 5
const SECOND = 16_000
const MINUTE = 60 * SECOND
const MEGABYTE = 1024 * 1024

setFlagsFromString('--expose-gc')
const collectGarbage: () => void = runInNewContext('gc')
const folder = mkdtempSync(join(tmpdir(), 'speech-bench-'))
const apiFetch = async () => Response.json({ api_key: 'key' })

/** From the last sound to the text, beside the time that the service itself took to answer. */
async function measureAnswer(): Promise<BenchRow> {
  const server = createServer((_, response) => response.end())
  let finalizedAt = 0
  let answerMs = 0
  const service = createSpeechService({
    server,
    acceptsKey: () => true,
    log({ speech }) {
      if (speech === 'finalize') finalizedAt = performance.now()
      if (speech === 'end-of-audio') answerMs += performance.now() - finalizedAt
    },
  })
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  const speechUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const { engine, play } = createPlayedSpeech({ speechUrl, folder, apiFetch })
  const sentence = speak('the children are playing in the garden')
  // The runtime stops a take only once the speaker has been quiet for a moment.
  const quiet = new Int16Array(0.35 * SECOND)
  let stopMs = 0
  for (let i = 0; i < TAKES; i++) {
    await Promise.all([engine.start(), play(sentence)])
    await play(quiet)
    const stoppedAt = performance.now()
    await engine.stop()
    stopMs += performance.now() - stoppedAt
  }
  service.close()
  server.close()
  return {
    name: 'last sound to text, against the service’s answer',
    value: `${(stopMs / TAKES).toFixed(0)} ms`,
    bare: `${(answerMs / TAKES).toFixed(0)} ms`,
    ratio: stopMs / answerMs,
    aim: 1.5,
  }
}

/** A service that only takes sound in, in a process of its own so that its work is not counted. */
async function startSink(): Promise<{ url: string; stop(): void }> {
  const source = `
    const { WebSocketServer } = require('ws')
    const server = require('http').createServer((_, response) => response.end())
    new WebSocketServer({ server }).on('connection', (socket) => socket.on('message', (data, isBinary) => {
      if (!isBinary && String(data).includes('finalize')) socket.send('{"finished":true}')
    }))
    server.listen(0, '127.0.0.1', () => console.log(server.address().port))`
  const child = spawn(process.execPath, ['-e', source], { stdio: ['ignore', 'pipe', 'inherit'] })
  const port = await new Promise((printed) => child.stdout.once('data', (data) => printed(Number(data))))
  return { url: `http://127.0.0.1:${port}`, stop: () => void child.kill() }
}

async function cpuMs(work: () => Promise<unknown>): Promise<number> {
  const before = process.cpuUsage()
  await work()
  const { user, system } = process.cpuUsage(before)
  return (user + system) / 1000
}

async function measureCost(): Promise<BenchRow[]> {
  const sink = await startSink()
  const { engine, play } = createPlayedSpeech({ speechUrl: sink.url, folder, apiFetch })
  const minute = new Int16Array(MINUTE).map(() => Math.random() * 20_000)

  const plain = new WebSocket(sink.url.replace('http', 'ws'), { perMessageDeflate: false })
  await new Promise((open) => plain.once('open', open))
  async function sendPlainly(): Promise<void> {
    for (let at = 0; at < minute.length; at += 480) {
      plain.send(minute.subarray(at, at + 480))
      await new Promise<void>((next) => setImmediate(next))
    }
  }
  const listen = () => play(minute, { inRealTime: false })
  await engine.start()
  await Promise.all([listen(), sendPlainly()])
  const plainMs = await cpuMs(sendPlainly)
  const takeMs = await cpuMs(listen)
  plain.terminate()
  await engine.stop()
  engine.releaseCapturedAudio()

  async function held(): Promise<number> {
    // What was sent and what was collected is given back a moment later.
    for (let i = 0; i < 3; i++) {
      collectGarbage()
      await sleep(200)
    }
    const { heapUsed, arrayBuffers } = process.memoryUsage()
    return heapUsed + arrayBuffers
  }
  const before = await held()
  await engine.start()
  for (let i = 0; i < 10; i++) await listen()
  const takeBytes = (await held()) - before
  await engine.cancel()
  sink.stop()

  const sampleBytes = 10 * MINUTE * 2
  return [
    {
      name: 'processor time for a minute of sound, against sending it',
      value: `${takeMs.toFixed(0)} ms`,
      bare: `${plainMs.toFixed(0)} ms`,
      ratio: takeMs / plainMs,
    },
    {
      name: 'memory of a ten-minute take, against its samples',
      value: `${(takeBytes / MEGABYTE).toFixed(1)} MB`,
      bare: `${(sampleBytes / MEGABYTE).toFixed(1)} MB`,
      ratio: takeBytes / sampleBytes,
      aim: 2,
    },
  ]
}

export async function run(): Promise<BenchRow[]> {
  const rows = [await measureAnswer(), ...(await measureCost())]
  rmSync(folder, { recursive: true })
  return rows
}
